// The pass that moves snow on the graphics card. Each puff has three cards: itself, and two flecks
// that some puffs carry.
import { AERO_GERBE as A } from './gerbe-aerodynamique';
import { MAX_OBSTACLES_NEIGE, WGSL_OBSTACLES } from './neige-obstacles-webgpu';
import { WGSL_SOL_NEIGE } from './neige-terrain-gpu';

export const GROUPE = 64;

/** Floats of one seed, one moving card, one drawn card and the settings. */
export const GRAINE = 28;
/**
 * `Carte` has only five fields' worth of floats, but its vec3f aligns the struct to 16 bytes, so
 * cards in the array lie 32 bytes apart, which is 8 floats. The seed's 25 floats become 28 for the
 * same reason. This state lasts from one step to the next: `arret` stays at -1 while a card flies,
 * then holds the age at which it stopped.
 */
export const CARTE = 8;
/**
 * These eight floats have no padding, and the drawing code relies on their order: place and age
 * make one vec4 attribute, then size, cover, angle and outline make the other. A puff's three
 * cards follow each other, so place 5 owns cards 15 to 17 and its own card starts at float 3 * 8 *
 * 5 = 120. A change here must also reach the attribute offsets and the indices that `dessinPoudre`
 * reads.
 */
export const VUE = 8;
/**
 * Twelve scalars and four vec4f fill the first 28 floats, then come the boxes at 8 floats each, as
 * `ecrisObstacles` lays them out: with 8 boxes that makes 92 floats, or 368 bytes. `pas`,
 * `places`, `nBoites` and `avalanche` are u32 and need integer bits, since a float 1 would be read
 * as 1065353216. `nBoites` must not exceed the array's length.
 */
export const REGLAGES = 28 + 8 * MAX_OBSTACLES_NEIGE;

/**
 * Exponent form makes a whole number a float literal in WGSL, 1 becoming `1e+0`, and keeps every
 * digit of very small constants, which a fixed number of decimals would cut. Constants written
 * after a minus sign must not be negative, because WGSL does not accept `--`.
 */
const f = (x: number): string => x.toExponential();

/**
 * A card starts afresh from its seed when their `tour` differ, so a new puff in a used place needs
 * a new number; 0 marks an empty place. In `voleAir` the delay is a negative age: with a delay of
 * 0.05 and steps of 0.02, ages run -0.03, -0.01, 0.01, and the third step flies only its last
 * 0.01. `hache` takes the place, not the card, so all three cards agree on whether flecks exist.
 * Their shares then add up: with `part` at 0.1, the puff keeps 0.8 and each fleck gets 0.1.
 */
export const WGSL_PASSE = `
struct Graine {
  lieu: vec3f, tour: u32,
  vitesse: vec3f, vie: f32,
  retard: f32, origine: u32, matiere: u32, cellule: f32,
  frein: f32, chute: f32, tourne: f32, sol: f32,
  diametre: f32, densite: f32, diffusion: f32, part: f32,
  taille: f32, croit: f32, vrille: f32, angle: f32,
  couvre: f32,
}
struct Carte { vitesse: vec3f, tour: u32, arret: f32 }
struct Vue { lieu: vec3f, age: f32, taille: f32, couvre: f32, angle: f32, cellule: f32 }
struct Reglages {
  dt: f32, pas: u32, places: u32, nBoites: u32,
  couvre: f32, carre: f32, garde: f32, gardeMorceau: f32,
  fondu: f32, avalanche: u32, unite: f32, vide: f32,
  axe: vec4f,
  front: vec4f,
  etendue: vec4f,
  air: vec4f,
  boites: array<Boite, ${MAX_OBSTACLES_NEIGE}>,
}
@group(0) @binding(0) var<storage, read> graines: array<Graine>;
@group(0) @binding(1) var<storage, read_write> cartes: array<Carte>;
@group(0) @binding(2) var<storage, read_write> vues: array<Vue>;
@group(0) @binding(3) var<uniform> r: Reglages;
@group(0) @binding(4) var sol: texture_2d<f32>;

const GRAIN = 1u;
const NUAGE = 2u;
const MORCEAU = 3u;
const AVALANCHE = 2u;
const MELANGE = ${f(A.TEMPS_MELANGE)};
${WGSL_SOL_NEIGE}
${WGSL_OBSTACLES}

fn hache(n: u32) -> f32 {
  let a = n * 747796405u + 2891336453u;
  let b = ((a >> ((a >> 28u) + 4u)) ^ a) * 277803737u;
  return f32(((b >> 22u) ^ b) >> 8u) / 16777216.0;
}

/** Part of its speed through the air that a grain loses in a second. */
fn freinAir(v: f32, d: f32, densite: f32) -> f32 {
  let re = v * d * ${f(A.RHO_AIR / A.VISCOSITE)};
  var cdRe = 0.44 * re;
  if (re < 1000.0) { cdRe = 24.0 * (1.0 + 0.15 * pow(re, 0.687)); }
  return cdRe * ${f(0.75 * A.VISCOSITE)} / (densite * d * d);
}
/** Means of exp(-x) over a step, once and twice. */
fn phi1(x: f32) -> f32 {
  if (x < 0.01) { return 1.0 - x / 2.0 + x * x / 6.0; }
  return (1.0 - exp(-x)) / x;
}
fn phi2(x: f32) -> f32 {
  if (x < 0.01) { return 0.5 - x / 6.0 + x * x / 24.0; }
  return (x - 1.0 + exp(-x)) / (x * x);
}

/** By the weight of its grains, in the air and to where it lies. */
fn voleAir(g: Graine, enfant: u32, flocons: bool, c: ptr<function, Carte>, v: ptr<function, Vue>) {
  var d = g.diametre;
  if (enfant > 0u) { d *= ${f(A.GRAIN_SECONDAIRE)} * (1.0 + 0.25 * f32(enfant)); }
  let poids = vec3f(0.0, -${f(A.GRAVITE)} * (1.0 - ${f(A.RHO_AIR)} / g.densite), 0.0);
  let vif = min(r.dt, max(0.0, (*v).age));
  let h = vif / f32(r.pas);
  for (var k = 0u; k < r.pas && (*c).arret < 0.0 && h > 0.0; k++) {
    let p0 = (*v).lieu;
    let debut = (*v).age - vif + h * f32(k);
    var u = vec3f(0.0);
    if (g.diffusion > 0.0) {
      let jet = g.vitesse * ${f(A.AIR_DU_JET)};
      u = jet * exp(-length(jet) * debut / ${f(A.JET_M)});
    }
    if (g.origine == AVALANCHE) {
      let q = (p0 - r.front.xyz) / r.etendue.xyz;
      u += r.air.xyz * exp(-dot(q, q));
    }
    let rel = (*c).vitesse - u;
    let x0 = freinAir(length(rel), d, g.densite) * h / 2.0;
    let milieu = rel * exp(-x0) + poids * (h / 2.0) * phi1(x0);
    let x = freinAir(length(milieu), d, g.densite) * h;
    var p = p0 + u * h + rel * h * phi1(x) + poids * h * h * phi2(x);
    (*c).vitesse = u + rel * exp(-x) + poids * h * phi1(x);
    let s = contact(p0, p, d / 2.0);
    if (s <= 1.0) {
      p = p0 + s * (p - p0);
      (*c).vitesse = vec3f(0.0);
      (*c).arret = debut + h * s;
    }
    let neige = solNeige(p.xz);
    let droit = inverseSqrt(1.0 + dot(neige.yz, neige.yz));
    let haut = (p.y - neige.x) * droit - d / 2.0;
    if (haut <= 0.0) {
      let avant = (p0.y - solNeige(p0.xz).x) * droit - d / 2.0;
      let part = clamp(avant / max(1e-6, avant - haut), 0.0, 1.0);
      p = p0 + part * (p - p0);
      p.y = solNeige(p.xz).x + d / 2.0 / droit;
      (*c).vitesse = vec3f(0.0);
      (*c).arret = debut + h * part;
    }
    (*v).lieu = p;
  }
  // A puff that spreads covers more, and thinner.
  let age = (*v).age;
  var vol = max(0.0, age);
  if ((*c).arret >= 0.0) { vol = (*c).arret; }
  let r0 = g.taille / (2.0 * r.unite);
  let diffusion = select(0.0, g.diffusion, enfant == 0u);
  let etale = 1.0 + 2.0 * diffusion * MELANGE * (1.0 - exp(-vol / MELANGE)) / (r0 * r0);
  (*v).taille = g.taille * sqrt(etale);
  let avant = max(0.0, min(vol, age - r.dt));
  (*v).angle += g.vrille * MELANGE * (exp(-avant / MELANGE) - exp(-vol / MELANGE));
  let mince = g.diffusion > 0.0 && enfant == 0u && g.origine != AVALANCHE;
  var part = select(1.0, ${f(A.COUVRE)}, mince);
  if (flocons) { part *= select(g.part, 1.0 - 2.0 * g.part, enfant == 0u); }
  var depot = 1.0;
  if ((*c).arret >= 0.0 && g.matiere != MORCEAU) {
    depot = exp(-(age - (*c).arret) / ${f(A.DEPOT_FONDU)});
  }
  let parait = clamp(age / select(0.06, r.fondu, g.matiere == NUAGE), 0.0, 1.0);
  let fin = 1.0 - smoothstep(0.8, 1.0, min(1.0, age / g.vie));
  (*v).couvre = g.couvre * r.couvre * parait * part / etale * depot * fin;
}

/** By the law of the game's own engine. */
fn voleJeu(g: Graine, c: ptr<function, Carte>, v: ptr<function, Vue>) {
  let dt = r.dt;
  let v0 = (*c).vitesse;
  let frein = 1.0 - min(0.92, g.frein * (1.0 + r.carre * length(v0)) * dt);
  let w = g.tourne * dt;
  var vit = vec3f((v0.x + v0.z * w) * frein, v0.y * frein - g.chute * dt, (v0.z - v0.x * w) * frein);
  let p0 = (*v).lieu;
  var p = p0 + vit * dt;
  let s = contact(p0, p, 0.0);
  if (s <= 1.0) {
    p = p0 + s * (p - p0);
    vit = vec3f(0.0);
  }
  let morceau = g.matiere == MORCEAU;
  var bas = g.sol;
  if (morceau) { bas = solNeige(p.xz).x; }
  if (p.y < bas + 0.05) {
    let garde = select(r.garde, r.gardeMorceau, morceau);
    vit = vec3f(vit.x * garde, select(vit.y, vit.y * select(-0.06, -0.02, morceau), vit.y < 0.0), vit.z * garde);
    p.y = max(p.y, bas + select(-0.55, 0.02, morceau));
  }
  (*v).lieu = p;
  (*c).vitesse = vit;
  (*v).angle += g.vrille * dt;
  let age = (*v).age;
  (*v).taille = g.taille * (1.0 + g.croit * sqrt(age));
  let reste = 1.0 - min(1.0, age / g.vie);
  let efface = select(reste * reste, min(1.0, 4.0 * reste), morceau);
  let parait = min(1.0, age / select(0.06, r.fondu, g.matiere == NUAGE));
  (*v).couvre = parait * efface * g.couvre * r.couvre;
}

@compute @workgroup_size(${GROUPE})
fn avance(@builtin(global_invocation_id) id: vec3u) {
  let n = id.x;
  if (n >= 3u * r.places) { return; }
  let place = n / 3u;
  let enfant = n % 3u;
  let g = graines[place];
  let air = g.origine != AVALANCHE || r.avalanche > 0u;
  let flocons = air && g.part > 0.0 && hache(place + 917u) < 0.28;
  var c = cartes[n];
  var v = vues[n];
  if (g.tour == 0u || (enfant > 0u && !flocons)) {
    vues[n].couvre = 0.0;
    return;
  }
  if (c.tour != g.tour) {
    c = Carte(g.vitesse, g.tour, -1.0);
    v = Vue(g.lieu, select(0.0, -g.retard, air), g.taille, 0.0, g.angle, g.cellule);
  }
  if (v.age < g.vie) {
    v.age += r.dt;
    if (air) { voleAir(g, enfant, flocons, &c, &v); } else { voleJeu(g, &c, &v); }
  } else {
    v.couvre = 0.0;
  }
  cartes[n] = c;
  vues[n] = v;
}`;
