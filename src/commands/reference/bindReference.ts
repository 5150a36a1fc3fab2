/*
 * Turns a referenced drawing into a block of the current one. The jig first settles whether blocks
 * of the same names are replaced, asking only when an insertion meets such a name. The command
 * then copies the content of the referenced drawing, renames its layers and blocks where they are
 * to stay apart, and in one commit adds the block and puts ordinary block references in place of
 * the external ones.
 */
import { ask } from '#common/program/notify.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbBlockReference } from '#database/entities/block/reference.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '../framework/commitChanges.ts'
import { commandOf } from '../framework/panels/panelJigs.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'
import { applyBlockToTransaction } from '../edit/clipboard/applyCopyData.ts'
import { getCopyDataFromEntities } from '../edit/clipboard/copyData.ts'
import { type PastedData, parseVelmoraData, releasePastedData } from '../edit/clipboard/pastedData.ts'
import { checkExtractNames } from '../edit/clipboard/readCopyData.ts'
import { findBlock, freeBlockName } from '../block/blockNames.ts'
import { referencesOf } from './names.ts'

/**
 * The ids of the two buttons, and also the answers that `ask` is compared with.
 */
const REPLACE = 'word.replace'
const KEEP = 'cmd.createBlockFromXRef.keep'

/** Asks, before blocks of a referenced drawing come into this one, what becomes of blocks of the same names. */
export class CreateBlockFromXRefJig extends BaseJig<{ replaceSameNameBlock: boolean }> {
  override onPrepare(): void {
    const { drawing } = this
    // What stands in `props` wins over the same key beside it.
    const { extractId, isInsert } = { ...this.attrs, ...this.attrs.props }
    const manager = referencesOf(drawing)
    const shown = manager?.externalReferenceDrawing.get(extractId)
    if (!shown || !manager?.getExternalReferences().length) {
      this.cancel()
      return
    }
    // Anonymous blocks have no name that could clash with one the user gave.
    const names = shown.extracts.filter(({ attrs }) => !attrs.anonymous).map(({ attrs }) => attrs.name as string)
    // Bound ones get names of their own.
    if (isInsert && names.some((name) => name && findBlock(drawing, name))) void this.question()
    else this.end({ replaceSameNameBlock: false })
  }

  private async question(): Promise<void> {
    const command = commandOf(this)
    // The answer can come after the jig has ended, and must then have no effect.
    const answer = (replaceSameNameBlock: boolean) => this.isRunning && this.end({ replaceSameNameBlock })
    // Only a plain true replaces; whatever else the panel returns keeps the blocks that are here.
    if (command?.externalUI?.showModal) command.showExternalUI({}, (data) => answer(data === true))
    else answer((await ask('cmd.paste.replaceTheBlock', [REPLACE, KEEP])) === REPLACE)
  }

  override onStartStage(): void {
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
  }
}

/** Turns a referenced drawing into a block of this one, which no longer changes with it. */
export class CreateBlockFromXRefCmd extends BaseCmd<{ replaceSameNameBlock: boolean }> {
  override initJig(attrs: this['attrs']) {
    // Within a block that refuses it, the command gets no jig.
    return this.isRefusedInBlock() ? undefined : new CreateBlockFromXRefJig(attrs)
  }

  override async onEnd(answer?: { replaceSameNameBlock: boolean }): Promise<void> {
    if (!answer) return
    const { drawing } = this
    const { extractId, isInsert } = { ...this.attrs, ...this.attrs.props }
    const manager = referencesOf(drawing)
    // Looked up again, since the reference may have gone while the question was open.
    const shown = manager?.externalReferenceDrawing.get(extractId)
    if (!manager || !shown) return
    const pasted = await parseVelmoraData(copyOf(shown, Boolean(isInsert)), drawing)
    checkExtractNames(pasted, drawing)
    pasted.replaceSameNameBlock = answer.replaceSameNameBlock
    // One drawing can be referenced several times, and all its references are exchanged together.
    const references = manager.getExternalReferences().filter(({ attrs }) => attrs.extractId === extractId)
    void commitChanges(this, 'CreateBlockFromXRefCmd', references, (transaction) =>
      bind(transaction, drawing, pasted, shown.attrs.name ?? '', references as unknown as DbBlockReference[]),
    )
    releasePastedData(pasted, drawing)
    manager.drawingUpdateEvent.dispatch('')
  }
}

/** Everything in the drawing. Inserted, its layers and blocks join those of the same names here. */
function copyOf(shown: DbDrawing, isInsert: boolean) {
  // A deep copy, because the renaming below must not reach the records of the referenced drawing.
  const data = structuredClone(getCopyDataFromEntities(shown.entities(), shown, { x: 0, y: 0 }))
  const title = shown.attrs.name ?? ''
  for (const record of data.tables)
    if (record.typeName === ObjectNameEnum.Layer && record.name) {
      // Layers of referenced drawings are shown as "drawing|layer".
      const own = String(record.name).split('|').at(-1) as string
      // With the title "Plan", the layer "Plan|Walls" becomes "Walls" when inserted and
      // "Plan_Walls" when bound. Layer 0 keeps its name either way, and a name without a bar is
      // taken whole.
      record.name = isInsert || own === '0' ? own : `${title}_${own}`
      record.locked = false
    }
  // Bound blocks get the same prefix as the layers, so they stay apart from those of this drawing.
  if (!isInsert)
    for (const record of data.extracts) if (!record.anonymous && record.name) record.name = `${title}_${record.name}`
  return data
}

function bind(
  transaction: BatchRequestTransaction,
  drawing: DbDrawing,
  pasted: PastedData,
  title: string,
  references: readonly DbBlockReference[],
): void {
  const block = applyBlockToTransaction(transaction, drawing, { ...pasted, pos: { x: 0, y: 0 } }, 'add')
  if (!block) return
  // The title itself is used if it is not blank and no block has it. Otherwise a free name is made
  // from the title and an underscore.
  const name = title.trim() && !findBlock(drawing, title) ? title.trim() : freeBlockName(drawing, `${title}_`)
  // The block gets a name and is no longer anonymous.
  block.replaceAttrs({ ...block.attrs, name, anonymous: false }, true)
  const { layerId } = newEntityAttrs(drawing) as { layerId?: string }
  for (const reference of references) {
    // What marks an external reference is left out, and so are the ids, since a new object takes
    // its place. Position, scale and whatever else remains are carried over.
    const {
      id: _id,
      cid: _cid,
      isXref: _isXref,
      isOverlaid: _isOverlaid,
      isXRefUnloaded: _isUnloaded,
      // It was pale to be drawn over.
      opacity: _opacity,
      changedEntitiesAttrs: _changed,
      ...attrs
    } = reference.attrs
    // The layer of referenced drawings is locked, and a block of this drawing shall be worked on.
    const free = reference.locked && { layerId }
    // `extractId` comes last, so that it overrides the one of the referenced drawing. Unlocked
    // references keep their own layer.
    transaction.newEntity(ObjectNameEnum.BlockReference, { ...attrs, ...free, extractId: block.selId })
    // Removed in the same transaction that adds its successor.
    transaction.destroyEntity(reference)
  }
}
