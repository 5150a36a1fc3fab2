/** Usual lamps, to be checked against those that are bought. Each text ends with the power and the flux of one. */
export interface LightSource {
  lightSourceClassify: string
  lightSourcesKinds: string
  modelPower: string
}

const sources = (lightSourceClassify: string, lightSourcesKinds: string, ...models: string[]): LightSource[] =>
  models.map((modelPower) => ({ lightSourceClassify, lightSourcesKinds, modelPower }))

export const lightSources: readonly LightSource[] = [
  ...sources('荧光灯', 'T5直管', 'T5-28W-2600lm', 'T5-14W-1200lm', 'T5-21W-1900lm', 'T5-35W-3300lm', 'T5-54W-4450lm'),
  ...sources('荧光灯', 'T8直管', 'T8-36W-3350lm', 'T8-18W-1350lm', 'T8-58W-5200lm'),
  ...sources('荧光灯', '紧凑型', '13W-900lm', '18W-1200lm', '26W-1800lm'),
  ...sources('LED灯', 'LED灯管', '18W-1900lm', '9W-900lm', '24W-2600lm'),
  ...sources('LED灯', 'LED筒灯', '12W-1100lm', '8W-700lm', '18W-1700lm'),
  ...sources('LED灯', 'LED平板灯', '36W-3600lm', '48W-4800lm'),
  ...sources('LED灯', 'LED工矿灯', '100W-12000lm', '150W-18000lm', '200W-24000lm'),
  ...sources('金属卤化物灯', '单端', '70W-6000lm', '150W-13500lm', '250W-20000lm', '400W-36000lm'),
]
