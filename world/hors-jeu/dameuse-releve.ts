// What authors read of the groomers, and the switches that they turn while they ride.
import { Box3 } from 'three';

import { etatVue } from '../../etat/etat-vue';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { type Dameuse, dameuses, reglages } from '../vie/dameuse';
import { eloigne, lisse, reglages as son, voix } from '../vie/dameuse-son';

/** Metres by which a groomer may sit beside the depth that is set. */
const TOLERANCE_M = 0.12;

export function dameuseSon(on: boolean): void {
  son.DAM_SON = on;
  if (on) return;
  lisse.gain = 0;
  if (voix) voix.gain.gain.value = 0;
}

/** How the pitch stands; `on` switches its bend. */
export function dameuseDoppler(on?: boolean | null) {
  if (on !== undefined && on !== null) son.DAM_DOPPLER = on;
  return {
    doppler: son.DAM_DOPPLER,
    facteur: Number(lisse.ton.toFixed(4)),
    vitesse_radiale_ms: Number(eloigne.toFixed(2)),
    lecture: voix && Number(voix.source.playbackRate.value.toFixed(4)),
  };
}

export function dameusesVisible(on: boolean): void {
  const groupe = etatVue.scene.getObjectByName('dameuses');
  if (groupe) groupe.visible = on;
}

/** Metres between the snow and the bottom of the tracks, measured on the drawn machine. */
function ecartNeige({ o }: Dameuse): number {
  const pente = o.quaternion.clone();
  o.quaternion.identity();
  const bas = new Box3().setFromObject(o, true).min.y;
  o.quaternion.copy(pente);
  o.updateMatrixWorld(true);
  return bas - hDessineXZ(o.position.x, o.position.z);
}

function assise(posee: Dameuse | undefined): string {
  if (!posee) return "aucune n'est encore posée";
  const ecart = ecartNeige(posee);
  const trop = ecart + reglages.DAM_SINK;
  const verdict =
    Math.abs(trop) <= TOLERANCE_M ? '✅ posée' : `⛔ elle ${trop > 0 ? 'FLOTTE' : "s'enterre"}`;
  return `chenilles à ${ecart.toFixed(2)} m de la neige (réglé : -${reglages.DAM_SINK}) ${verdict}`;
}

/** Prints where the groomers are, how they sit and how they sound. */
export function sondeDameuses(): void {
  if (dameuses.length === 0) {
    console.log('[dameuse] pas construit (ENABLE_DAMEUSES=false, pistes.json ou modèle absent)');
    return;
  }
  const { doppler, facteur } = dameuseDoppler();
  const ms = reglages.DAM_KMH / 3.6;
  const lignes = dameuses.map(({ o, V, s, dir }, k) => {
    const r = Math.hypot(o.position.x, o.position.z).toFixed(0);
    const part = ((100 * s) / V.L).toFixed(0);
    const minutes = (V.L / ms / 60).toFixed(1);
    const sens = dir > 0 ? 'vers la fin' : 'vers le début';
    return `${k + 1}: piste de ${V.L.toFixed(0)} m, à ${part} %, r = ${r} m, ${sens}, aller en ${minutes} min`;
  });
  console.log(
    [
      `[dameuse] ${dameuses.length} à ${reglages.DAM_KMH} km/h`,
      `doppler ${doppler ? 'allumé' : 'éteint'}, hauteur × ${facteur}`,
      assise(dameuses.find(({ o }) => o.visible && o.position.lengthSq() > 0)),
      ...lignes,
    ].join('\n   '),
  );
}
