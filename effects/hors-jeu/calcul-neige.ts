// The graphics card as a calculator of snow: seeds go in, places and looks of puffs come back. It
// draws nothing, and nobody waits for it.

import { type SolNeige, WGSL_SOL_NEIGE } from './neige-terrain-gpu';
import { CARTE, GRAINE, GROUPE, REGLAGES, VUE, WGSL_PASSE } from './passe-neige';

/** Both views of the same bytes. */
const deuxVues = (octets: ArrayBuffer) => ({
  octets,
  f: new Float32Array(octets),
  u: new Uint32Array(octets),
});

/**
 * Opens a device of its own and compiles the pass before it answers. A missing WebGPU, adapter or
 * device, or a pass that fails to compile, rejects the promise; `echec` hears of what goes wrong
 * on the device outside that path, even long after.
 */
export async function ouvreCalcul(
  places: number,
  sol: SolNeige,
  echec: (e: unknown) => void,
): Promise<CalculNeige> {
  if (!navigator.gpu) throw new Error('WebGPU indisponible dans ce navigateur.');
  // `requestAdapter` may answer null; the `?.` turns that into undefined, which the next check
  // catches.
  const appareil = await (await navigator.gpu.requestAdapter())?.requestDevice();
  if (!appareil) throw new Error('Le navigateur n’a pas ouvert de périphérique WebGPU natif.');
  appareil.onuncapturederror = ({ error }) => echec(error);
  void appareil.lost.then(({ reason, message }) => {
    // `ferme` and the failure path below destroy the device themselves, and that loss is no news
    // to `echec`.
    if (reason !== 'destroyed') echec(new Error(`Périphérique WebGPU perdu : ${message}`));
  });
  try {
    const pipeline = await appareil.createComputePipelineAsync({
      layout: 'auto',
      compute: { module: appareil.createShaderModule({ code: WGSL_PASSE }), entryPoint: 'avance' },
    });
    return new CalculNeige(appareil, pipeline, places, sol);
  } catch (e) {
    appareil.destroy();
    throw e;
  }
}

/**
 * Reads the ground once per place, one workgroup each. `lit` itself touches neither `r` nor `sol`:
 * they are declared for the pasted ground code.
 */
const WGSL_SOL_LU = `
struct Reglages { axe: vec4f }
@group(0) @binding(0) var<storage, read> lieux: array<vec2f>;
@group(0) @binding(1) var<storage, read_write> hauts: array<f32>;
@group(0) @binding(2) var<uniform> r: Reglages;
@group(0) @binding(3) var sol: texture_2d<f32>;
${WGSL_SOL_NEIGE}
@compute @workgroup_size(1)
fn lit(@builtin(global_invocation_id) id: vec3u) { hauts[id.x] = solNeige(lieux[id.x]).x; }`;

export class CalculNeige {
  /** Seeds and settings, to be filled before a step. */
  readonly graines: ReturnType<typeof deuxVues>;
  /**
   * Whole numbers go in through `u` and fractions through `f`; the wrong view would store other
   * bits.
   */
  readonly reglages = deuxVues(new ArrayBuffer(4 * REGLAGES));
  private readonly appareil: GPUDevice;
  private readonly pipeline: GPUComputePipeline;
  private readonly places: number;
  /**
   * `cartes` stays on the card. `vues` is copied to `lus` because a buffer that can be mapped for
   * reading may otherwise only be a copy's target.
   */
  private readonly tampons: Record<'graines' | 'cartes' | 'vues' | 'reglages' | 'lus', GPUBuffer>;
  private readonly liens: GPUBindGroup;
  private readonly texture: GPUTexture;

  constructor(
    appareil: GPUDevice,
    pipeline: GPUComputePipeline,
    places: number,
    { n, hauteurs, axe }: SolNeige,
  ) {
    this.appareil = appareil;
    this.pipeline = pipeline;
    this.places = places;
    this.graines = deuxVues(new ArrayBuffer(4 * GRAINE * places));
    this.reglages.u[2] = places;
    // Word 12 is byte 48, a multiple of 16 as a vec4f needs. `litSol` takes the axis from the same
    // words, so both places move together.
    this.reglages.f.set(axe, 12);
    const tampon = (floats: number, usage: number): GPUBuffer =>
      appareil.createBuffer({ size: 4 * floats, usage });
    const { STORAGE, COPY_DST, COPY_SRC, UNIFORM, MAP_READ } = GPUBufferUsage;
    this.tampons = {
      graines: tampon(GRAINE * places, STORAGE | COPY_DST),
      cartes: tampon(3 * CARTE * places, STORAGE),
      vues: tampon(3 * VUE * places, STORAGE | COPY_SRC),
      reglages: tampon(REGLAGES, UNIFORM | COPY_DST),
      lus: tampon(3 * VUE * places, MAP_READ | COPY_DST),
    };
    this.texture = appareil.createTexture({
      size: [n, n + 1],
      format: 'r32float',
      usage: GPUTextureUsage.TEXTURE_BINDING | GPUTextureUsage.COPY_DST,
    });
    const { texture } = this;
    // `hauteurs` must hold n × (n + 1) floats, row after row. Rows need no padding to 256 bytes
    // here, unlike in a copy from a buffer.
    appareil.queue.writeTexture({ texture }, hauteurs, { bytesPerRow: 4 * n }, [n, n + 1]);
    const { graines, cartes, vues, reglages } = this.tampons;
    this.liens = appareil.createBindGroup({
      layout: pipeline.getBindGroupLayout(0),
      entries: [
        ...[graines, cartes, vues, reglages].map((buffer, binding) => ({
          binding,
          resource: { buffer },
        })),
        { binding: 4, resource: texture.createView() },
      ],
    });
  }

  /** Hands over `n` seeds from place `de` on, round the end of the ring. */
  envoie(de: number, n: number): void {
    const octets = 4 * GRAINE;
    // With 1000 places, `de` 990 and `n` 30, this is 10: seeds 990 to 999 go first, then 0 to 19.
    // `de` must lie below `places`, and `n` must not exceed it.
    const avant = Math.min(n, this.places - de);
    const morceau = (i: number, combien: number): void => {
      if (combien <= 0) return;
      const { graines } = this.tampons;
      const debut = i * octets;
      // Offsets and size count bytes because the source is the raw buffer. The bytes are taken
      // during the call, so the seeds may be refilled right after.
      this.appareil.queue.writeBuffer(graines, debut, this.graines.octets, debut, combien * octets);
    };
    morceau(de, avant);
    morceau(0, n - avant);
  }

  /** One step by the settings. With `lit` its result can be read. */
  avance(lit: boolean): void {
    const { reglages, vues, lus } = this.tampons;
    this.appareil.queue.writeBuffer(reglages, 0, this.reglages.octets);
    const ordres = this.appareil.createCommandEncoder();
    const passe = ordres.beginComputePass();
    passe.setPipeline(this.pipeline);
    passe.setBindGroup(0, this.liens);
    // Three cards a place, rounded up so that the last ones get a group too: 1000 places in groups
    // of 64 would make 47 groups, with 8 calls beyond the last card.
    passe.dispatchWorkgroups(Math.ceil((3 * this.places) / GROUPE));
    passe.end();
    // `lus` must not be mapped or waiting to be mapped when this is submitted, so no step with
    // `lit` may fall within a running `lis`.
    if (lit) ordres.copyBufferToBuffer(vues, 0, lus, 0, vues.size);
    this.appareil.queue.submit([ordres.finish()]);
  }

  /** Cards as they were after the last step that was to be read; one reading at a time. */
  async lis(recoit: (vues: Float32Array) => void): Promise<void> {
    const { lus } = this.tampons;
    // Resolves once the copies already submitted to `lus` are done.
    await lus.mapAsync(GPUMapMode.READ);
    try {
      // The array is a window on mapped memory and dies with `unmap`: `recoit` must copy what it
      // keeps, and do so before it returns.
      recoit(new Float32Array(lus.getMappedRange()));
    } finally {
      lus.unmap();
    }
  }

  /** For benches: heights of the ground as the pass reads them. */
  async litSol(lieux: readonly { x: number; z: number }[]): Promise<Float32Array> {
    const { appareil, texture } = this;
    const { STORAGE, COPY_DST, COPY_SRC, UNIFORM, MAP_READ } = GPUBufferUsage;
    const tampon = (size: number, usage: number, plein?: Float32Array<ArrayBuffer>): GPUBuffer => {
      const cree = appareil.createBuffer({ size, usage });
      if (plein) appareil.queue.writeBuffer(cree, 0, plein);
      return cree;
    };
    // One float per place. `lieux` must not be empty, since a binding of size 0 is invalid, nor
    // exceed the device's limit of workgroups along one dimension.
    const octets = 4 * lieux.length;
    const places = Float32Array.from(lieux.flatMap(({ x, z }) => [x, z]));
    const tampons = [
      tampon(2 * octets, STORAGE | COPY_DST, places),
      tampon(octets, STORAGE | COPY_SRC),
      tampon(16, UNIFORM | COPY_DST, this.reglages.f.slice(12, 16)),
      tampon(octets, MAP_READ | COPY_DST),
    ];
    const [, hauts, , lus] = tampons;
    const module = appareil.createShaderModule({ code: WGSL_SOL_LU });
    const pipeline = appareil.createComputePipeline({ layout: 'auto', compute: { module } });
    const ordres = appareil.createCommandEncoder();
    const passe = ordres.beginComputePass();
    passe.setPipeline(pipeline);
    passe.setBindGroup(
      0,
      appareil.createBindGroup({
        layout: pipeline.getBindGroupLayout(0),
        entries: [
          ...tampons.slice(0, 3).map((buffer, binding) => ({ binding, resource: { buffer } })),
          { binding: 3, resource: texture.createView() },
        ],
      }),
    );
    passe.dispatchWorkgroups(lieux.length);
    passe.end();
    ordres.copyBufferToBuffer(hauts, 0, lus, 0, octets);
    appareil.queue.submit([ordres.finish()]);
    await lus.mapAsync(GPUMapMode.READ);
    // `slice` copies the bytes out before the buffers are destroyed, which would empty the mapped
    // range.
    const copie = new Float32Array(lus.getMappedRange().slice(0));
    for (const t of tampons) t.destroy();
    return copie;
  }

  ferme(): void {
    // Takes the buffers and the texture with it; a reading still waiting is rejected.
    this.appareil.destroy();
  }
}
