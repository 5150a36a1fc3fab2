import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { GeoText } from '#database/entities/text/readableAngle.ts'
import { VerticalMode } from '#database/entities/text/layoutTypes.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, rotateVector } from '#geometry/base/vec.ts'
import { readable } from '#plugins/shared/labels/lineLabel.ts'
import { spaceHere } from '#plugins/shared/lines/beside.ts'
import { SCALE, scaleIn } from '#plugins/shared/placing/scaleIn.ts'
import type { FontPosition } from '../../names.ts'
import type { VentProps } from './vent.ts'

/** In the order in which they stand below each other. */
const TEXTS = ['size', 'volume'] as const

export interface VentPlace {
  position: Point
  /** Degrees. */
  rotate: number
  /** The space in which it stands. */
  parentId?: string
}

/** A raised figure, as in m³, stays clear of the line above. */
const LINE = 1.7

const sizeOf = ({ length, width, isCircle }: VentProps): string => {
  const [own, other] = [length, width].map((size) => Math.round(size * 10) / 10)
  return isCircle ? `∅${own}` : `${own}×${other}`
}

/** -1 is left or below, 1 right or above. */
const sideOf = (position: FontPosition): { column: -1 | 0 | 1; row: -1 | 0 | 1 } => ({
  column: /^left/.test(position) ? -1 : /^right/.test(position) ? 1 : 0,
  row: /up$/i.test(position) ? 1 : /below$/i.test(position) ? -1 : 0,
})

/** What one of the texts says and where it stands, to be read along the vent. */
function textOf(
  drawing: DbDrawing,
  props: VentProps,
  { position, rotate, parentId }: VentPlace,
  i: number,
  fontSize: number,
) {
  const { length, width, textPosition, ventAirVolume, withText } = props
  // Told for the model, like all that is there for the eye.
  const textDistance = (props.textDistance * scaleIn(parentId, drawing)) / SCALE
  const { column, row } = sideOf(textPosition)
  const count = ventAirVolume > 0 ? 2 : 1
  const block = count * LINE * fontSize
  const edge = width / 2 + textDistance
  const top = row > 0 ? edge + block : row < 0 ? -edge : block / 2
  const offset = { x: column * (length / 2 + textDistance), y: top - (i + 0.5) * LINE * fontSize }
  const direction = props.layout ? readable(rotate, props.layout) : GeoText.handleReversal(rotate, twistOf(drawing))
  return {
    format: i ? `${ventAirVolume}m³/h` : sizeOf(props),
    isVisible: withText && i < count,
    fontSize,
    alignment: (['end', 'middle', 'start'] as const)[column + 1],
    verticalMode: VerticalMode.middle,
    direction,
    position: add(position, rotateVector(offset, toRadian(direction))),
  }
}

const twistOf = (drawing: DbDrawing): number => drawing.getCurrentViewPort().attrs.twistAngle ?? 0

/** The texts of a new vent; `more` is their look. */
export const ventTexts = (
  drawing: DbDrawing,
  props: VentProps,
  place: VentPlace,
  { fontSize, ...more }: ObjectAttrs & { fontSize: number },
): ObjectAttrs[] =>
  TEXTS.map((name, i) => ({
    ...{ typeName: ObjectNameEnum.Annotation, name, ...more },
    ...textOf(drawing, props, { ...place, parentId: spaceHere(drawing) }, i, fontSize),
  }))

/** What of a text has to be written anew. */
export const ventText = (drawing: DbDrawing, props: VentProps, place: VentPlace, { name, fontSize }: ObjectAttrs) =>
  textOf(drawing, props, place, TEXTS.indexOf(name as (typeof TEXTS)[number]), Number.parseFloat(fontSize))
