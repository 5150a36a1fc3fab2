/*
 * Places symbols as block references on the lead wire layer. The jig holds a sample made from the
 * chosen symbol, angle and scale, and hands over the list of places. The command then turns each
 * into an entity in one transaction, taking the block for its symbol from the drawing or building
 * it there first. Symbols matter only up to that point: what is stored refers to the block.
 */
import { findBlock } from '#commands/block/blockNames.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { createDbExtractInTransaction } from '#database/entities/block/create.ts'
import type { DbBlockReference } from '#database/entities/block/reference.ts'
import { upsertLayerByAttrs } from '#database/layers/layers.ts'
import { Major } from '#database/library/symbolLibrary.ts'
import { HeldJig } from '#plugins/shared/placing/heldJig.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'
import { ElecLayers, LEAD_WIRE_NAME } from '../../names.ts'
import { fetchSymbol } from '../../../shared/symbols/fetchSymbol.ts'

interface LeadWireParams {
  symbolId: string
  /** Degrees. */
  rotate: number
  scale: number
}

class LeadWireJig extends HeldJig<LeadWireParams> {
  readonly fields: readonly ParamField<LeadWireParams>[] = [
    {
      ...{ field: 'symbolId', message: 'electrical.leadWire.symbol', kind: 'symbol', default: '' },
      library: { major: Major.electric, folder: LEAD_WIRE_NAME, name: 'leadWire' },
    },
    {
      ...{ field: 'rotate', message: 'word.turn', kind: 'number', default: 0, min: -360, max: 360, unit: '°' },
    },
    { ...{ field: 'scale', message: 'word.scale', kind: 'number', default: 500, min: 1, max: 1e5 } },
  ]
  override onPrepare(): void {
    super.onPrepare()
    // The symbol may not be in the drawing yet. The callback reports an empty change of
    // parameters, so that the sample is made again once the symbol has been fetched.
    fetchSymbol(this.drawing, this.params.symbolId, () => this.onParamsChanged({}))
  }
  protected previewLayer(): string | undefined {
    // Undefined as long as the drawing lacks this layer; onEnd creates it when signs are stored.
    return this.drawing.layers.find(({ name }) => name === ElecLayers.LEAD_WIRE.name)?.selId
  }
  protected sample(): Placed | undefined {
    const { symbolId, rotate, scale } = this.params
    // No sample until the drawing has the symbol, so there is nothing to place before the fetch is
    // done.
    if (!this.drawing.getSymbol(symbolId)) return undefined
    // As large on paper as 1:100 shows it.
    const size = (scale / 100) * symbolRatio(this)
    // The angle is counted from the current view: 30 in the panel with a view turned by 90 gives
    // 120. All three axes share one size, so the symbol is never distorted; the default scale of
    // 500 makes it 5 times the symbol ratio.
    const place = { sx: size, sy: size, sz: size, rotate: rotate + this.view.coordinate.currentRotate }
    return { typeName: ObjectNameEnum.BlockReference, symbolId, ...place }
  }
}

/** The block of a symbol. A drawing without it gets it in the transaction. */
function blockOf(symbolId: string, transaction: BatchRequestTransaction): string {
  const { drawing } = transaction
  const name: string = drawing.getSymbol(symbolId)?.attrs.description ?? ''
  // The prefix is added only where the description lacks it. Blocks are found by this name alone,
  // so symbols with the same description share one block.
  const blockName = name.includes(LEAD_WIRE_NAME) ? name : LEAD_WIRE_NAME + name
  const known = findBlock(drawing, blockName)
  if (known) return known.selId
  // Origin, unit scale and no rotation give the exploded entities the block's own coordinates.
  // Size, angle and position come only from the reference made in onEnd; applied here too, they
  // would count twice.
  const place = { position: { x: 0, y: 0 }, sx: 1, sy: 1, sz: 1, rotate: 0 }
  const shown = drawing.createTempEntity<DbBlockReference>(ObjectNameEnum.BlockReference, { symbolId, ...place })
  const options = { blockName, basePoint: place.position, entities: shown.explodeModel() }
  const { extract } = createDbExtractInTransaction(transaction, { ...options, actionAfterCreation: 'add' }, drawing)
  // Puts the new block into the drawing at once, while the transaction is still being filled,
  // because onEnd may ask for the same block again for the next sign in its loop.
  drawing.addExtract(extract)
  return extract.selId
}

/** Places the signs by which wires come from another floor or lead there. */
export default class LeadWireCmd extends BaseCmd<Placed[]> {
  override initJig(attrs: this['attrs']) {
    return new LeadWireJig(attrs)
  }
  override onEnd(placed?: Placed[]): Promise<unknown> | undefined {
    if (!placed?.length) return undefined
    return commitChanges(this, 'LeadWireCmd', [], (transaction) => {
      // The symbolId is split off from the rest: the new entity gets the extractId of a block in
      // its place, and the remaining values are spread as they are.
      for (const { typeName, symbolId, ...place } of placed)
        transaction.newEntity(typeName, {
          ...newEntityAttrs(this.drawing),
          ...place,
          layerId: upsertLayerByAttrs(transaction, ElecLayers.LEAD_WIRE),
          extractId: blockOf(symbolId as string, transaction),
        })
    })
  }
}
