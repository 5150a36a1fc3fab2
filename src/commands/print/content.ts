import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDrawn } from '#database/entities/block/content.ts'
import { DbViewport } from '#database/entities/viewport/viewport.ts'
import { boxesMeet, countPointsBbox, transformBbox } from '#geometry/base/bboxMath.ts'
import type { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox } from '#geometry/base/types.ts'
import type { PdfPage } from '#render/pdf/makePdf.ts'

export const isPrinted = (entity: DbEntity): boolean =>
  !entity.isDestroyed() && entity.layer !== undefined && isDrawn(entity, { isPrint: true })

const inOrder = (a: DbEntity, b: DbEntity) => a.order - b.order

/** What of the model or a sheet is printed and meets the box. The drawing knows where things of the model lie. */
export function printedWithin(drawing: DbDrawing, space: Pick<DbDrawing, 'entities'>, box?: Bbox): DbEntity[] {
  const meets = (entity: DbEntity) => !box || entity.isUnbounded || boxesMeet(entity.bbox(), box)
  const near = box && space === drawing ? drawing.searchEntities(box) : space.entities()
  return near.filter((entity) => isPrinted(entity) && meets(entity))
}

const isViewport = (entity: DbEntity): entity is DbViewport => entity instanceof DbViewport

/** Where the user works, a viewport shows what he sees, which isn't stored yet. */
export interface SeenSheet {
  getCurrentMatrix(viewport: DbViewport): Matrix
}

/** What a page shows: of a sheet with its windows onto the model, else of the model. The open sheet, unless told. */
export function contentWithin(
  drawing: DbDrawing,
  box?: Bbox,
  layout: Pick<DbDrawing, 'entities'> | undefined = drawing.activeLayout,
  seen?: SeenSheet,
): Pick<PdfPage, 'copies' | 'windows'> {
  const within = (space: Pick<DbDrawing, 'entities'>, region?: Bbox) =>
    printedWithin(drawing, space, region).sort(inOrder)
  if (!layout || layout === drawing) return { copies: within(drawing, box) }
  const entities = layout.entities()
  const windows = entities
    .filter(isViewport)
    .filter((viewport) => viewport.attrs.show && viewport.display && viewport.isLinkModelView())
    .sort(inOrder)
    .map((viewport) => {
      const matrix = seen?.getCurrentMatrix(viewport) ?? viewport.getTransformMatrix()
      const border = viewport.getTessellationPoints()
      const frozen = viewport.frozenLayerIdSet
      const inside = within(drawing, transformBbox(countPointsBbox(border), matrix.clone().inverse()))
      const copies = inside.filter(({ layer }) => !frozen.has(layer?.id ?? ''))
      return { copies, matrix, border, order: viewport.order }
    })
  return { copies: within(layout, box).filter((entity) => !isViewport(entity)), windows }
}
