import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbPolyline } from '#database/entities/polyline/polyline.ts'
import { bboxToPoints, countPointsBbox } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Point } from '#geometry/base/types.ts'
import { transformItems } from '#geometry/polyline/items.ts'
import { getWallPillarSetting } from '../../../settings/settings.ts'
import { pointInto, pointOutOf, WORLD } from '../../../shared/ownAxes.ts'
import { layersFor } from '../detailLayers.ts'
import { asWideAs, barCenter, buildStructureClass, type PolylineShape, polylineShape } from '../rebar.ts'
import { doesRectangleContainPolygon } from '../ties.ts'
import { closedOutline } from './outlinesJig.ts'

/** Of two outlines that which stands higher, with what lies in each. */
export function findBBoxUpperTendon<O extends Pick<DbEntity, 'bbox'>, I>(
  curr: O,
  other: O,
  currInnerEnts: readonly I[],
  otherInnerEnts: readonly I[],
) {
  const height = (outline: O) => outline.bbox().minY + outline.bbox().maxY
  const [own, its] = [
    { out: curr, innerEnts: currInnerEnts },
    { out: other, innerEnts: otherInnerEnts },
  ]
  return height(curr) > height(other) ? { upper: own, low: its } : { upper: its, low: own }
}

export interface LayoutRequest {
  drawing: DbDrawing
  /** The outlines of columns; none when the ties are given. */
  outlines: readonly DbEntity[]
  /** Names of the layers with ties. */
  hoopTendons: ReadonlySet<string>
  /** In units of the drawing, however large the layout is. */
  lineWidth: number
  zoomFactor: number
  /** The ties, where no outlines tell them. */
  shapes?: readonly PolylineShape[]
}

const isTie = (entity: DbEntity): boolean =>
  isDbPolyline(entity) && entity.closed() && !barCenter({ dataArray: entity.dataArray() })

/** The ties by themselves: those that are drawn within the outlines, else those that the outlines would get. */
export function getLayoutEntity(request: LayoutRequest): PolylineShape[] {
  const { drawing, outlines, hoopTendons, lineWidth, zoomFactor, shapes = [] } = request
  const drawn = drawing.activeEntities.filter((entity) => isTie(entity) && hoopTendons.has(entity.layer?.name ?? ''))
  const setting = getWallPillarSetting(drawing)
  const builder = new buildStructureClass({ drawing }, undefined, {
    HTSZ: { ...setting.HTSZ, stirrupLineWeight: lineWidth },
    XJCS: setting.XJCS,
  })
  const shapeOf = (entity: DbEntity) =>
    polylineShape((entity.toPolylineItem() ?? []) as Parameters<typeof polylineShape>[0])
  const tiesIn = (outline: DbEntity): PolylineShape[] => {
    const box = bboxToPoints(outline.bbox())
    const within = drawn.filter((tie) => tie !== outline && doesRectangleContainPolygon(box, bboxToPoints(tie.bbox())))
    if (within.length) return within.map(shapeOf)
    const shape = closedOutline(outline)
    return shape ? builder.buildStructure(shape).structures.filter((one) => !barCenter(one)) : []
  }
  const ties = outlines.length ? outlines.flatMap(tiesIn) : shapes
  const scale = new Matrix().scale(zoomFactor, zoomFactor)
  return ties.map((tie) => ({ ...tie, dataArray: asWideAs(transformItems(tie.dataArray, scale), lineWidth) }))
}

/** The layout of given ties, which need not be in the drawing. */
export const makeTendonLayout = (
  layoutEntities: readonly PolylineShape[],
  { drawing }: { drawing: DbDrawing },
  data?: { loftingLineWeight: number },
): PolylineShape[] =>
  getLayoutEntity({
    drawing,
    outlines: [],
    hoopTendons: layersFor('hoopTendons', drawing),
    lineWidth: data?.loftingLineWeight ?? 0,
    zoomFactor: 1,
    shapes: layoutEntities,
  })

/** The lower left corner along the user's axes. */
export function cornerOf(shapes: readonly PolylineShape[], angle: number): Point {
  const axes = { ...WORLD, angle }
  const points = shapes.flatMap(({ dataArray }) =>
    dataArray.flatMap(({ startPoint, endPoint }) => [startPoint, endPoint]),
  )
  const { minX, minY } = countPointsBbox(points.map((point) => pointInto(axes, point)))
  return pointOutOf(axes, { x: minX, y: minY })
}
