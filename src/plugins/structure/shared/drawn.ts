import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { PreviewRecord } from '#commands/framework/previews/previewSet.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type Alignment, deltaOf, type TextRun } from '#database/entities/text/delta.ts'
import { VerticalMode } from '#database/entities/text/layoutTypes.ts'
import { type LayerValues, upsertLayerByAttrs } from '#database/layers/layers.ts'
import { queueTextStyle, type TextStyleValues } from '#database/styles/textStyles.ts'
import type { Point } from '#geometry/base/types.ts'
import { type LayerFunc, TextUsed } from '../names.ts'
import { findLayerIdByFunction } from '../settings/layers.ts'
import { previewStructureTextStyle } from '../settings/styles.ts'

/** What a jig shows and its command stores: the same record, with the layer on which it belongs. */
export type Drawn = PreviewRecord & { layer?: LayerFunc | LayerValues }

export interface TextOptions {
  position: Point
  /** Units of the drawing. */
  fontSize: number
  alignment?: Alignment
  verticalMode?: VerticalMode
  /** Degrees. */
  rotate?: number
  color?: string
  used?: TextUsed
  layer?: Drawn['layer']
}

/** A text in a style of the structure. What it says is shown as it is. */
export function textRecord(
  drawing: DbDrawing,
  text: string | readonly TextRun[],
  { used = TextUsed.LABEL, alignment = 'start', verticalMode = VerticalMode.bottom, rotate = 0, ...more }: TextOptions,
): Drawn {
  return {
    typeName: ObjectNameEnum.MultiText,
    delta: typeof text === 'string' ? deltaOf(text) : JSON.stringify(text),
    alignment,
    verticalMode,
    rotate,
    textStyleId: previewStructureTextStyle(drawing, used),
    ...more,
  }
}

/** The records as previews take them. */
export const previewsOf = (records: readonly Drawn[]): PreviewRecord[] =>
  records.map(({ layer: _layer, ...record }) => record as PreviewRecord)

function remembered<K, V>(find: (key: K) => V): (key: K) => V {
  const found = new Map<K, V>()
  return (key) => {
    if (!found.has(key)) found.set(key, find(key))
    return found.get(key) as V
  }
}

/** Queues what was shown. Layers and text styles that the drawing lacks come in the same step. */
export function queueDrawn(transaction: BatchRequestTransaction, records: readonly Drawn[]): DbEntity[] {
  const { drawing } = transaction
  // The table of a tower has thousands of records on a few layers.
  const layerOf = remembered((layer: Drawn['layer']) =>
    typeof layer === 'string'
      ? findLayerIdByFunction(layer, drawing, transaction)
      : layer && upsertLayerByAttrs(transaction, layer),
  )
  const styleOf = remembered((id: string) => {
    const shown = drawing.tempTextStyleMap.get(id)
    return shown ? queueTextStyle(transaction, shown.attrs as TextStyleValues).selId : id
  })
  return records.map(({ typeName, layer, ...attrs }) => {
    const layerId = layerOf(layer) ?? attrs.layerId
    const textStyleId = attrs.textStyleId && styleOf(attrs.textStyleId)
    const record = { ...newEntityAttrs(drawing), color: 'ByLayer', ...attrs }
    return transaction.newEntity(typeName, {
      ...record,
      ...(layerId && { layerId }),
      ...(textStyleId && { textStyleId }),
    }) as DbEntity
  })
}
