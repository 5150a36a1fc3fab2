import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { setUDO } from '#database/core/tables/udo.ts'
import type { DbBaseExtract } from '#database/entities/block/definition.ts'

/** Queues the scale of the drawing's title block. */
export const setFrameSetting = setUDO

/** What a title block shows, and what its texts are to be filled in with. */
export function convertExtractFrameEntities(
  drawing: DbDrawing,
  attrs: ObjectAttrs & { annos?: ObjectAttrs[] },
): { entities: DbEntity[]; edit: { drawing: string | undefined } } {
  const { annos = [], ...definition } = attrs
  const texts = annos.map(({ parent: _parent, parent_id: _id, ...anno }) =>
    // Old title blocks write "5mm".
    drawing.createTempEntity(ObjectNameEnum.Annotation, {
      ...anno,
      fontSize: Number.parseFloat(String(anno.fontSize)) || undefined,
    }),
  )
  const extract = drawing.createTempExtract<DbBaseExtract>(definition)
  return { entities: [...extract.entities(), ...texts], edit: { drawing: drawing.attrs.name } }
}
