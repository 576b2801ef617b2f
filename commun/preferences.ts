// Player's settings, kept between runs in one stored object. A stored value wins over the code's
// default, so a control that goes takes its stored value with it.
import { muet } from './muet';
import { gardeReglage } from './reglages-gardes';

const CLE = 'crivane.prefs';

/** Settings without a control: a value left behind would drive an effect that nothing shows. */
const RETIRES = `
  lpCousEp lpCousPente lpCousOmb lpTerrDensity lpVolDoux lpPopDoux lpPumpDose lpVentTourne
  lpBrumeVivante lpTraceFadeNeige lpDecorBatch lpNeigeEpaisse lpNeigeEp lpNeigeDebord
  lpNeigeBord lpAuroreZ lpRimDecor lpPasPeints lpDroit lpPoufOmbre lpGerbeOmbre lpGlideSound
  lpSnowFall lpApexSilence lpDiagBlobs lpDiagOmbres lpDiagTraces lpDiagFantome
  lpDiagTraverse lpDiagHaies lpDiagVoirOmbres lpCratere lpRimLune lpFlocLum lpMonticules
  lpPerspAer lpSpeedo lpDalle lpNeigeModele lpWindlip lpSledNeon lpHaloLune lpGlisseV2
  lpTraceV2 lpTraceOpac lpFusionSillons lpGerbeV2 lpG2Nerf lpG2Gain lpPoudSol lpGuirlandes
  lpDecorLod lpTraceV1 lpTraceLisse lpTraceFlanc lpTraceFlancL lpGerbeV1 lpModeJour
  lpVentSapins lpFilantes lpFanions lpMottes lpGerbeV3 lpTraceBruit lpTraceStr lpPowderPlane
  lpSinkMax lpSinkVRef lpCuvette lpImpactDose lpDameeDoux lpCullTaille lpVoileDoux
  lpTraceFlou lpTraceFlouV lpBuee lpBueeForce lpFiletDeforme lpGrass lpSpirits lpCamBreath
  lpIceCol lpIceNorm lpIceRgh lpIceOcc skiTracks lpSkiTraces lpOmbresCascade lpTelesiege
  lpGerbeFige lpNeigeTexM lpNeigeTexMix lpRocheRuban lpMontFond lpSnow lpWind lpGodray
  lpLightPools lpCarveModel lpCarveSpray lpFogDensity lpIceReflect lpIceShine lpLampBeam
  lpPerfect lpRunnerGlint lpAmbientSnow lpNeigeTexture lpRenderScale
  lpReliefV2 lpReliefMix
`;

/** Marker, then the settings that return once to their default; the marker keeps it to once. */
const RETOURS: [string, string][] = [
  ['tsOff0708', 'lpTelesiege'],
  ['trOff0908', 'lpFusionSillons lpTraceLisse lpTraceFlanc lpTraceFlou'],
  ['fusOn0908', 'lpFusionSillons'],
  ['csmOff1508', 'lpOmbresCascade'],
  ['rimn2308', 'lpRimNeige'],
  ['bvOff0309', 'lpBvMax'],
  ['bvHeight3009', 'lpBvMax'],
  ['bvVisible3009', 'lpBvMax'],
  ['mottes2108', 'lpMotDebit lpMotTMin lpMotTMax'],
  ['rocteinte2208', 'lpRocTeinte'],
  ['pil2208off', 'lpPilQte'],
  [
    'corn2208c',
    'lpCornEp lpCornDeb lpCornPara lpCornBomb lpCornBrille lpCornLum lpCornPied lpPilQte lpPilTaille lpPilA lpPilB',
  ],
  ['gris2208b', 'lpRocGris lpRocNeutre'],
  ['roclum2208', 'lpRocLum'],
  ['mottes2208', 'lpMotDebit lpMotTMin lpMotTMax'],
  ['motLueur2709', 'lpMotBlanc'],
  ['gerbeOp2709', 'lpG3Op'],
];

/** The one object of the page. Members may go directly, followed by `prefSave`. */
export const prefs: Record<string, unknown> = charge();

function charge(): Record<string, unknown> {
  try {
    const lu: unknown = JSON.parse(localStorage.getItem(CLE) ?? '{}');
    if (typeof lu === 'object' && lu !== null && !Array.isArray(lu)) {
      return lu as Record<string, unknown>;
    }
  } catch {
    // An unreadable object is a first start.
  }
  return {};
}

export function prefHas(id: string): boolean {
  return Object.hasOwn(prefs, id);
}

/** The stored setting; nothing when it is absent or neither a switch nor a finite number. */
export function prefGet(id: string): boolean | number | undefined {
  const v = prefHas(id) ? prefs[id] : undefined;
  return typeof v === 'boolean' || (typeof v === 'number' && Number.isFinite(v)) ? v : undefined;
}

/** Sets and stores at once, or as soon as the store has room. */
export function prefSet(id: string, v: boolean | number): void {
  prefs[id] = v;
  prefSave();
}

export function prefSave(): void {
  gardeReglage(CLE, JSON.stringify(prefs));
}

function retire(ids: string): boolean {
  let touche = false;
  for (const id of ids.trim().split(/\s+/)) {
    if (!prefHas(id)) continue;
    delete prefs[id];
    touche = true;
  }
  return touche;
}

function nettoie(): void {
  if (retire(RETIRES)) prefSave();
  try {
    for (const cle of ['voile', 'reperes', 'balade']) localStorage.removeItem(`crivane.${cle}`);
  } catch (e) {
    muet(e, 'prefs:retirees');
  }
  for (const [marque, ids] of RETOURS) {
    if (prefHas(marque)) continue;
    retire(ids);
    prefSet(marque, 1);
  }
}

// Workshops run without a page, and then there is nothing to clean.
if (typeof document !== 'undefined') nettoie();
