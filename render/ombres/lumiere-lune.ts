// What every lit material knows of the moon: how much of it a fragment sees, and what lamps add.
// With it a shadow gets its own tint, and snow at night turns blue without turning a lamp blue.
import { ShaderChunk } from 'three';

/** Share of the live shadow map, from its middle, over which shadows fade: the last 10 m of 60. */
const FONDU_OMBRE: readonly [number, number] = [50 / 120, 60 / 120];

/**
 * `gLuneSol`: share of moonlight that the ground lets through; a graft sets it before the lights.
 * `gLuneVue`: the same with live shadows, known after the lights. `gLampes`: light of lamps alone.
 */
export const GLSL_LUMIERE_LUNE = `
#ifndef LUMIERE_LUNE
#define LUMIERE_LUNE
float gLuneSol = 1.0;
float gLuneVue = 1.0;
vec3 gLampes = vec3(0.0);
#endif
`;

/**
 * Share of the headlight that a face takes. It grazes the snow: whatever stands up from it would get ten
 * times as much, and be a white disc. `vers` leads from the face to the lamp, which hangs 0.7 m high.
 */
const GLSL_PHARE = `
float partPhare( const in vec3 vers, const in vec3 normale ) {
	float loin = length( vers );
	float face = dot( normale, vers ) / loin;
	return 1.0 / ( 1.0 + 8.0 * max( 0.0, face ) * smoothstep( 0.08, 0.4, face - 0.7 / loin ) );
}
`;

type Morceau = 'lights_pars_begin' | 'lights_fragment_begin' | 'shadowmap_pars_fragment';

/** Replaces the first `avant` in one of the renderer's shader pieces. */
function retouche(morceau: Morceau, avant: string | RegExp, apres: string): void {
  const texte = ShaderChunk[morceau].replace(avant, apres);
  if (texte === ShaderChunk[morceau]) throw new Error(`Ancre absente : ${morceau}`);
  ShaderChunk[morceau] = texte;
}

/** Teaches it to all materials. Called once, before anything is compiled. */
export function lumiereLuneInstalle(): void {
  if (ShaderChunk.lights_pars_begin.includes('LUMIERE_LUNE')) return;
  retouche('lights_pars_begin', /^/, GLSL_LUMIERE_LUNE + GLSL_PHARE);
  // The only spot light. Its cone keeps the grain of the snow: only the shape below counts here.
  retouche(
    'lights_fragment_begin',
    'getSpotLightInfo( spotLight, geometryPosition, directLight );',
    `getSpotLightInfo( spotLight, geometryPosition, directLight );
\t\tif ( directLight.visible ) directLight.color *= partPhare( spotLight.position - geometryPosition, nonPerturbedNormal );`,
  );
  // Lamps come first in the list of lights, the moon is the only sky light that casts.
  retouche(
    'lights_fragment_begin',
    'DirectionalLight directionalLight;',
    'DirectionalLight directionalLight;\n\tgLampes = reflectedLight.directDiffuse;',
  );
  retouche(
    'lights_fragment_begin',
    /directLight\.color \*= (.*getShadow\( directionalShadowMap.*) : 1\.0;/,
    'gLuneVue = min( gLuneSol, $1 : 1.0 );\n\t\tdirectLight.color *= gLuneVue;',
  );
  // Where nothing casts live shadows, the ground's still hold. The moon is the first of its kind.
  retouche(
    'lights_fragment_begin',
    /(color \*= gLuneVue;\s*)#endif/,
    `$1#elif NUM_DIR_LIGHT_SHADOWS == 0 && UNROLLED_LOOP_INDEX == 0
\t\tgLuneVue = gLuneSol;
\t\tdirectLight.color *= gLuneVue;
\t\t#endif`,
  );
  // Seen flat, a fir's shadow is thinner than a pixel: soften it by what the pixel covers.
  retouche(
    'shadowmap_pars_fragment',
    'bool inFrustum =',
    'vec2 couvert = 0.7 * fwidth( shadowCoord.xy );\n\t\t\tbool inFrustum =',
  );
  retouche(
    'shadowmap_pars_fragment',
    'vec2 radius = shadowRadius * texelSize;',
    'vec2 radius = max( shadowRadius * texelSize, couvert );',
  );
  const [debut, fin] = FONDU_OMBRE.map((x) => x.toFixed(4));
  retouche(
    'shadowmap_pars_fragment',
    'return mix( 1.0, shadow, shadowIntensity );',
    `return mix( 1.0, shadow, shadowIntensity * ( 1.0 - smoothstep( ${debut}, ${fin}, length( shadowCoord.xy - 0.5 ) ) ) );`,
  );
}
