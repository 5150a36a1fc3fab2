/*
 * Builds the sign that tells how many conductors a wire has, as a preview and as a stored block
 * reference. signRecords describes the figure at a height of one, and signPlace turns a point on
 * the wire into position, rotation and scale. The preview and the stored sign both go through
 * these two, so they look alike. The wire keeps the id of its sign in numberOfWires, and drawing a
 * new sign replaces that id and removes the former sign.
 */
import { paperRatio } from '#commands/draw/paperRatio.ts'
import { findBlock } from '#commands/block/blockNames.ts'
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import type { Point } from '#geometry/base/types.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { add, copyPoint, rotateVector } from '#geometry/base/vec.ts'
import { linked } from '#plugins/shared/lines/contacts.ts'
import { CONDUCTORS_BLOCK } from '../../names.ts'
import { directionAt } from './following.ts'
import type { DbPlaneWiring } from './planeWiring.ts'

const FIELD = 'N'
/** Of its figure, on paper. */
const HEIGHT = 3.5

/** A stroke across the wire with the number beside it, in heights of the figure. */
export const signRecords = (count: string): ObjectAttrs[] => [
  { typeName: ObjectNameEnum.Line, x1: -0.3, y1: -0.45, x2: 0.3, y2: 0.45 },
  {
    ...{ typeName: ObjectNameEnum.Annotation, name: FIELD, format: count, position: { x: 0.4, y: 0.25 } },
    ...{ fontSize: 0.7, alignment: 'start', verticalMode: 1, direction: 0, fontFamily: 'simsun' },
  },
]

/**
 * The block is looked up by its name first, so one definition serves the signs of the whole
 * drawing, and it is built only when the drawing has none.
 */
function blockOf(transaction: BatchRequestTransaction): DbExtract {
  const { drawing } = transaction
  const known = findBlock(drawing, CONDUCTORS_BLOCK)
  if (known) return known
  const made = drawing.createExtract<DbExtract>({ name: CONDUCTORS_BLOCK })
  // The text stays empty here because each reference brings its own count in its edit values,
  // under the name in FIELD.
  made.setEntities(
    signRecords('').map(({ typeName, ...record }) => drawing.createTempEntity(typeName as string, record)),
  )
  drawing.addExtract(made)
  return transaction.newExtractByModel(made)
}

/**
 * Without a textHeight the figure is HEIGHT times the paper ratio, so 350 units at a ratio of 100.
 * All three scales are equal, which lets the preview work with sx alone.
 */
export const signPlace = (
  wire: DbPlaneWiring,
  point: Point,
  drawing: DbDrawing,
  { textHeight: height = HEIGHT * paperRatio(drawing), layout }: Pick<NumberSign, 'textHeight' | 'layout'> = {},
) => ({
  ...{ position: copyPoint(point), rotate: directionAt(wire, point, layout), sx: height, sy: height, sz: height },
})

export interface NumberSign {
  wire: DbPlaneWiring
  /** On the wire. */
  point: Point
  count: number | string
  /** Of the figure, in drawing units. */
  textHeight?: number
  /** By how much the axes of its reader are turned, in degrees. */
  layout?: number
}

/** As it will be, without a block. */
export function signPreview(sign: NumberSign): (ObjectAttrs & { typeName: string })[] {
  const { wire, point, count } = sign
  const { position, rotate, sx } = signPlace(wire, point, wire.drawing, sign)
  const [stroke, figure] = signRecords(String(count))
  // Scales, then turns, then moves. With a height of 100, no rotation and the point (1000, 500),
  // the stroke runs from (970, 455) to (1030, 545) and the number stands at (1040, 525).
  const at = (x: number, y: number) => add(position, rotateVector({ x: x * sx, y: y * sx }, toRadian(rotate)))
  const [from, to] = [at(stroke.x1, stroke.y1), at(stroke.x2, stroke.y2)]
  const { x, y } = figure.position
  return [
    { typeName: ObjectNameEnum.Line, x1: from.x, y1: from.y, x2: to.x, y2: to.y },
    {
      ...{ ...figure, typeName: ObjectNameEnum.Annotation, position: at(x, y) },
      ...{ fontSize: figure.fontSize * sx, direction: rotate },
    },
  ]
}

/** Shows on a wire how many conductors it has. An earlier sign goes. */
export function drawNumberOfWires(number: NumberSign, transaction: BatchRequestTransaction): DbEntity {
  const { wire, point, count } = number
  const { drawing } = transaction
  // Must be read before the wire is written below, since that puts the new id in the same place.
  const before = linked(wire, wire.customedProps.numberOfWires)
  const sign = transaction.newEntity(ObjectNameEnum.BlockReference, {
    ...newEntityAttrs(drawing),
    ...signPlace(wire, point, drawing, number),
    ...{ extractId: blockOf(transaction).selId, layerId: wire.attrs.layerId, edit: { [FIELD]: String(count) } },
  })
  wire.write({ numberOfWires: sign.selId })
  transaction.updateEntity(wire)
  if (before) transaction.destroyEntity(before)
  return sign
}
