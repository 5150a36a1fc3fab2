import type { ParamField } from '#common/program/paramFields.ts'
import { yesNo } from '../../../shared/objects/fields.ts'

/** A size of pipe and how many sprinklers it may feed. The largest has no limit: it takes what is more. */
export interface SpraySize {
  diameter: number
  nozzles?: number
  material: string
}

export interface SprayPipeParams {
  sizes: readonly SpraySize[]
  /** Each pipe tells its new size. */
  labelPipeDim: boolean
}

const MATERIAL = '热镀锌钢管'

/** By the danger of fire in the building, as the rules of the trade give them. */
const limits = {
  light: { 25: 1, 32: 3, 40: 5, 50: 10, 65: 18, 80: 48, 100: undefined },
  medium: { 25: 1, 32: 3, 40: 4, 50: 8, 65: 12, 80: 32, 100: 64, 150: undefined },
} as const
export type Hazard = keyof typeof limits
export const hazards = Object.keys(limits) as Hazard[]

/** The sizes for a danger. Materials that were chosen for a size stay. */
export const sizesFor = (hazard: Hazard, known: readonly SpraySize[] = []): SpraySize[] =>
  Object.entries(limits[hazard]).map(([size, nozzles]) => {
    const diameter = Number(size)
    const material = known.find((one) => one.diameter === diameter)?.material ?? MATERIAL
    return { diameter, ...(nozzles && { nozzles }), material }
  })

/** The danger that the limits are meant for; nothing when the user has changed them. */
export const hazardOf = (sizes: readonly SpraySize[]): Hazard | undefined =>
  hazards.find((hazard) => {
    const usual = sizesFor(hazard)
    return usual.length === sizes.length && usual.every(({ nozzles }, i) => nozzles === sizes[i].nozzles)
  })

/** The smallest pipe that may feed so many sprinklers. */
export const sizeOf = (nozzles: number, sizes: readonly SpraySize[]): SpraySize | undefined =>
  sizes.find((size) => size.nozzles === undefined || nozzles <= size.nozzles)

/** A pipe that may feed fewer sprinklers than a thinner one. */
export const wrongSize = (sizes: readonly SpraySize[]): SpraySize | undefined =>
  sizes.find(({ nozzles = Infinity }, i) => i > 0 && nozzles < (sizes[i - 1].nozzles ?? Infinity))

export const sprayPipeFields: readonly ParamField<SprayPipeParams>[] = [
  { field: 'sizes', message: 'wsd.spray.sizes', kind: 'spraySizes', default: sizesFor('medium') },
  { ...yesNo('labelPipeDim', 'wsd.waterPipe.labelPipeDim'), default: true },
]
