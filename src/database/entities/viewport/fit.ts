import type { Point, Rect } from '#geometry/base/types.ts'

/** Scales from which a viewport's is chosen: lengths on paper for one of the model. */
export const standardScales: readonly { label: string; value: number }[] = [
  ...[100, 50, 20, 10, 8, 4, 2].map((n) => ({ label: `${n}:1`, value: n })),
  ...[1, 2, 4, 5, 8, 10, 16, 20, 25, 30, 40, 50, 75, 100, 150, 200, 250, 300, 500, 1000, 2000, 5000].map((n) => ({
    label: `1:${n}`,
    value: 1 / n,
  })),
]

/** Rounded values count as well: stored drawings write 0.0333. */
export const isStandardScale = (scale: number): boolean =>
  standardScales.some(({ value }) => Math.abs(value - Math.abs(scale)) <= 1e-6 * value)

export interface FittedView {
  center: Point
  innerCenter: Point
  innerHeight: number
  customScale: number
  width: number
  height: number
}

const centerOf = ({ x, y, width, height }: Rect): Point => ({ x: x + width / 2, y: y - height / 2 })

/** How the whole of a model rectangle is shown inside a border on the paper. */
export function fitView(model: Rect, border: Rect): FittedView {
  const isWider = model.width * border.height > model.height * border.width
  // A model without extent is shown at its own size.
  const innerHeight = (isWider ? (model.width / border.width) * border.height : model.height) || border.height
  const { width, height } = border
  return {
    center: centerOf(border),
    innerCenter: centerOf(model),
    innerHeight,
    customScale: height / innerHeight,
    width,
    height,
  }
}

/** At the next usual scale at which all of it is still seen: 1:105.26 stands on no sheet. */
export function atUsualScale({ customScale, height }: Pick<FittedView, 'customScale' | 'height'>) {
  const scale = standardScales.find(({ value }) => value <= customScale * (1 + 1e-9))?.value ?? customScale
  return { customScale: scale, standardScale: scale, innerHeight: height / scale }
}
