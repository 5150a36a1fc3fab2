import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ModelsToImage } from '#database/core/drawing/drawingEvents.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'

export interface PreviewOptions {
  width: number
  height: number
  background?: string
}

/** A picture of entities as text, drawn by whoever shows drawings; empty where nobody does. */
export function drawPreview(
  drawing: DbDrawing,
  models: DbEntity[],
  { width, height, background }: PreviewOptions,
): string {
  const request: ModelsToImage = { models, imageWidth: width, imageHeight: height, resImage: '', background }
  drawing.events.modelsToImage.dispatch(request)
  return request.resImage
}

interface WithPreview {
  previewImg?: string
}

/** The kept picture, or one drawn now. */
export function cachedPreview(owner: WithPreview, isUpdate: boolean, draw: () => string): string {
  if (!owner.previewImg || isUpdate) owner.previewImg = draw()
  return owner.previewImg
}

/** The pictures of a definition that was edited, and of all that contain it. */
export const PreviewImg = {
  updateRefExtractPreImg(extractId: string, drawing: DbDrawing): void {
    for (const id of drawing.findNestedExtracts(extractId)) {
      const definition = drawing.getObject(id) as
        | (WithPreview & { toPreview?(width: number, height: number, isUpdate: boolean): string })
        | undefined
      if (definition?.toPreview) definition.previewImg = definition.toPreview(100, 100, true)
    }
  },
}
