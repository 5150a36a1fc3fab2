/*
 * Draws the picture that the panel shows of a corner pillar. Each wall is cut to a stub at the
 * corner and worked out as if only these stubs existed; letters for the legs and the pillar itself
 * are added, and the whole is rendered as a square image. The walls are read but not changed.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { drawPreview } from '#database/entities/block/previewImage.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { midPoint } from '#geometry/base/vec.ts'
import { between, endPoint, pointOn } from '#plugins/shared/joints/axis.ts'
import type { CornerPillarProps } from '../../../objects/pillar/geoCornerPillar.ts'
import { wallContent } from '../../../objects/wall/content.ts'
import { writeAxis } from '../../../objects/wall/wallAxis.ts'
import type { WallParams } from '../../../objects/wall/wallProps.ts'
import { ArchType } from '../../../shared/names.ts'
import { legName, type WallArm } from './cornerLegs.ts'

export const PICTURE = 190
const WHITE = '7'
/** How much of each wall is shown, in times the longest leg. */
const STUB = 1.6

/** The first part of each wall, from the corner. */
function stubs(arms: readonly WallArm[], length: number): TemplateRecord[] {
  const legs = arms.map(({ wall, end }) => {
    const { axis, customedProps } = wall
    // The share of the axis to show, at most all of it. For a length of 800 on an axis of 4000 it
    // is 0.2, so the far point lies at 0.2 from the start, or at 0.8 when the corner is at the
    // end. An axis of no length is divided by 1 instead of 0.
    const part = Math.min(1, length / (axis.getLength() || 1))
    const far = pointOn(axis, end === 'start' ? part : 1 - part)
    const joint = endPoint(axis, end)
    // The stub runs the same way as its wall, whichever end is at the corner; otherwise its left
    // and right widths would change sides.
    const stub = end === 'start' ? between(axis, joint, far) : between(axis, far, joint)
    const props: WallParams = { ...customedProps, ...writeAxis(stub) }
    return { wall: props, end }
  })
  return legs.flatMap((leg) => {
    const others = legs.filter((other) => other !== leg)
    // The computed key comes last and replaces one of the empty lists: the stub joins the others
    // at the corner, and its far end stays free.
    const free = { start: [], end: [], [leg.end]: others }
    return wallContent({ wall: leg.wall, ...free, pillars: [], gaps: [] })
  })
}

/** The pillar between its walls, each leg with its letter. */
export function cornerPicture(drawing: DbDrawing, arms: readonly WallArm[], pillar: CornerPillarProps): string {
  const { dataArray } = pillar
  const own = { parent_id: drawing.id, color: WHITE }
  // Needs at least one leg, since the maximum of nothing is -Infinity.
  const reach = Math.max(...dataArray.map(({ startPoint: a, endPoint: b }) => Math.hypot(a.x - b.x, a.y - b.y)))
  // The letters share one size, the mean width of the legs: widths of 200 and 300 give 250.
  const letters = dataArray.map(({ startPoint, endPoint }, i) => ({
    ...{ typeName: ObjectNameEnum.MultiText, delta: deltaOf(legName(i)), alignment: 'middle', verticalMode: 2 },
    ...{ fontFamily: 'simsun', position: midPoint(startPoint, endPoint) },
    fontSize: dataArray.reduce((sum, { width }) => sum + width, 0) / dataArray.length,
  }))
  const records: TemplateRecord[] = [...stubs(arms, STUB * reach), ...letters]
  const models = records.map(({ typeName, ...record }) => drawing.createPreviewEntity(typeName, { ...own, ...record }))
  const look = { parent_id: drawing.id, color: DEFAULT_COLOR.selectColor }
  const shown = drawing.createPreviewEntity(ArchType.CORNER_PILLAR, { ...look, customedProps: pillar })
  return drawPreview(drawing, [...models, shown], { width: PICTURE, height: PICTURE })
}
