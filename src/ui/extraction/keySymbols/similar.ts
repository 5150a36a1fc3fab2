/*
 * Turns entities into plain records that can be kept apart from their drawing, turns such records
 * back into temporary entities, and compares a block's content with a stored sample. The
 * comparison passes the candidate through the same record form, so both sides lack the same
 * attributes.
 */
import { isId } from '#common/ids.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { checkSimilar } from '#database/entities/block/similar.ts'
import { bboxArea, centerPos, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox } from '#geometry/base/types.ts'

/** An entity as a symbol keeps it: without the names that its drawing has for it and for its styles. */
export interface ShapeRecord {
  typeName: string
  attrs: ObjectAttrs
}

const names = new Set(['id', 'cid', 'parent_id', 'reactorIds', 'typeName', 'typeCode'])

export const shapeOf = ({ typeName, attrs }: DbEntity): ShapeRecord => ({
  typeName,
  attrs: Object.fromEntries(
    Object.entries(attrs).filter(([key, value]) => !names.has(key) && !(typeof value === 'string' && isId(value))),
  ),
})

export const entityOf = (drawing: DbDrawing, { typeName, attrs }: ShapeRecord): DbEntity =>
  drawing.createTempEntity(typeName, attrs)

/**
 * A share of the candidate's own area: at 100, a sample of 104 goes on to the closer comparison
 * and one of 106 is refused.
 */
const MOST_AREA_DIFFERENCE = 0.05

const boxOf = (entities: readonly DbEntity[]): Bbox => mergeBboxArray(entities.map((entity) => entity.bbox()))

/** Whether a block holds the same as a sample, wherever and in whichever order. */
export function equalExtract(
  drawing: DbDrawing,
  candidate: readonly DbEntity[],
  sample: readonly ShapeRecord[],
): boolean {
  if (!candidate.length || candidate.length !== sample.length) return false
  const samples = sample.map((record) => entityOf(drawing, record))
  const [own, other] = [boxOf(candidate), boxOf(samples)]
  if (Math.abs(bboxArea(own) - bboxArea(other)) > MOST_AREA_DIFFERENCE * bboxArea(own)) return false
  const [to, from] = [centerPos(own), centerPos(other)]
  // Leads from the sample's centre to the candidate's, which makes the place of insertion
  // irrelevant.
  const move = new Matrix().translate(to.x - from.x, to.y - from.y)
  // Each match uses up its partner, so two equal lines need two equal lines in the sample.
  const free = new Set(samples)
  return candidate.every((entity) => {
    const plain = entityOf(drawing, shapeOf(entity))
    const partner = [...free].find((one) => checkSimilar(plain, one, move, 1e-3))
    return partner !== undefined && free.delete(partner)
  })
}
