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

function within(entities: readonly DbEntity[], box?: Bbox): DbEntity[] {
  const meets = (entity: DbEntity) => !box || entity.isUnbounded || boxesMeet(entity.bbox(), box)
  return entities.filter((entity) => isPrinted(entity) && meets(entity)).sort(inOrder)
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
  if (!layout || layout === drawing) return { copies: within(drawing.entities(), box) }
  const entities = layout.entities()
  const windows = entities
    .filter(isViewport)
    .filter((viewport) => viewport.attrs.show && viewport.display && viewport.isLinkModelView())
    .sort(inOrder)
    .map((viewport) => {
      const matrix = seen?.getCurrentMatrix(viewport) ?? viewport.getTransformMatrix()
      const border = viewport.getTessellationPoints()
      const frozen = viewport.frozenLayerIdSet
      const inside = within(drawing.entities(), transformBbox(countPointsBbox(border), matrix.clone().inverse()))
      const copies = inside.filter(({ layer }) => !frozen.has(layer?.id ?? ''))
      return { copies, matrix, border, order: viewport.order }
    })
  return { copies: within(entities, box).filter((entity) => !isViewport(entity)), windows }
}
