/*
 * Edits the texts that belong to a block reference or a similar owner. The jig collects them as
 * plain records, from the owner's own annotations and from the fields of its block. Either a panel
 * changes them all at once, or one stage after the other asks for a single text; both ways preview
 * the owner and end with the full list. The command then compares that list with what is stored
 * and commits only the differences, to the texts themselves or to the owner's edit record.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { commandOf, UpdateEntityJig } from '../../framework/panels/panelJigs.ts'
import type { StepSource } from '../../framework/input/vocabulary.ts'
import { OWN_LOOK } from '../multiText/editing.ts'
import { SELECT } from '../../framework/stages/selectThenActJig.ts'

/** What has texts that belong to it: blocks, title blocks, devices. */
type TextOwner = DbEntity & { annotations(): DbEntity[]; blockFields?(): ObjectAttrs[] }

/** The texts that an owner writes itself, then those of its block that it fills in. */
const textsOf = (owner: TextOwner): ObjectAttrs[] => [
  ...owner.annotations().map((text) => ({ ...text.attrs, id: text.selId })),
  ...filledIn(owner),
]
/**
 * A field has no entity of its own in this reference, so its id is made from its name. The flag
 * isFilledIn keeps it apart from real texts when previewing and storing.
 */
const filledIn = (owner: TextOwner): ObjectAttrs[] =>
  (owner.blockFields?.() ?? []).map(({ name, format }) => ({ id: `field ${name}`, name, format, isFilledIn: true }))
/**
 * Keyed by name, as the owner's edit record is. If two fields share a name, the later one wins.
 */
const valuesOf = (records: readonly ObjectAttrs[]): Record<string, string> =>
  Object.fromEntries(records.filter((r) => r.isFilledIn).map(({ name, format }) => [name, format]))

/**
 * The check for annotations comes first because textsOf calls that method. An owner without texts
 * gives false, so it can't be picked.
 */
export const isTextOwner = (entity: DbEntity | undefined): entity is TextOwner =>
  entity !== undefined && 'annotations' in entity && textsOf(entity as TextOwner).length > 0

export interface AnnotationChanges {
  entityId: string
  /** A record for each text, with its identifier. */
  annotations: ObjectAttrs[]
}

/** Asks for the texts of a block one after the other, unless a panel shows them all. */
export class UpdateAnnotationJig extends UpdateEntityJig<AnnotationChanges> {
  declare entity?: TextOwner
  /**
   * The working copy, in the order of the questions. Fill it through fillOptionsByEntity before a
   * panel opens or a text stage starts.
   */
  private annotations: ObjectAttrs[] = []

  protected override get wanted() {
    return [ObjectNameEnum.BlockReference]
  }
  override filterSelection(entity: DbEntity): boolean {
    return super.filterSelection(entity) && isTextOwner(entity)
  }

  /**
   * With nothing given, the user picks an owner as usual; a given entity goes on only if it has
   * texts.
   */
  override onPrepare(): void {
    const given = this.attrs.entity ?? this.drawing.getObject(this.attrs.entityId)
    if (!given || isTextOwner(given)) super.onPrepare()
    else if (this.attrs.dbPoint) {
      this.cancel()
      // A double click on a block without texts means what is drawn in it.
      const { typeName: type, selId: entityId } = given
      if (type === ObjectNameEnum.BlockReference) void this.editor.triggerCmd('editBlockInPlace', { entityId })
    }
  }

  override fillOptionsByEntity(owner: DbEntity): Record<string, unknown> {
    // Kept as well as passed on, because the stages and the first preview read it from here.
    this.annotations = textsOf(owner as TextOwner)
    const hideKeys = this.attrs.hideVisible ? ['isVisible'] : []
    return { entityId: owner.selId, annotations: this.annotations, edit: owner.attrs.edit, hideKeys }
  }

  override openExternalUI(options: Record<string, unknown>): void {
    this.showFields(this.annotations)
    // Apply only renews the preview and leaves the panel open for more; any answer but apply and
    // confirm cancels.
    commandOf(this)?.showExternalUI(options, (annotations: ObjectAttrs[], type) => {
      if (type === 'apply') this.showFields(annotations)
      else if (type === 'confirm') this.finish(annotations)
      else this.cancel()
    })
  }

  /** The owner as it would be; the stored one stays as it is until the end. */
  private showFields(annotations: readonly ObjectAttrs[]): void {
    const { entity, view } = this
    if (!entity) return
    const { id: _id, cid: _cid, ...attrs } = entity.attrs
    // The stored texts are left out here, since the edited records take their place; otherwise
    // both would be drawn.
    const others = entity.childEntities().filter((child) => child.typeName !== ObjectNameEnum.Annotation)
    const nestedEntities = [
      ...others.map((child) => ({ ...child.attrs, typeName: child.typeName })),
      ...annotations
        .filter((record) => !record.isFilledIn)
        .map((record) => ({ ...record, typeName: ObjectNameEnum.Annotation })),
    ].map(({ id: _own, cid: _client, parent_id: _parent, ...record }: ObjectAttrs) => record)
    // Set back to 0 in onCleanup, however the jig ends.
    view.onSetModelRenderOpacity(entity, 100)
    // Fields are previewed through the edit record, not as nested texts, so values under other
    // names stay.
    const edit = { ...attrs.edit, ...valuesOf(annotations) }
    this.setPreviewEntities('owner', [{ ...OWN_LOOK, ...attrs, edit, nestedEntities, typeName: entity.typeName }])
  }

  // ----- one text after the other -----

  /** The first stage picks the owner. */
  private get asked(): ObjectAttrs | undefined {
    // Stage 1 asks for the text at index 0. In the stage before it the index is -1, which gives
    // undefined, and the text handling is skipped.
    return this.annotations[this.currentStage - 1]
  }

  override onStartStage(stage: number): void {
    super.onStartStage(stage)
    const { asked } = this
    const hasPanel = commandOf(this)?.externalUI !== undefined
    this.setUserInputControls({
      // Texts have blanks in them.
      TreatSpaceAsEnter: false,
      DrawAcquireInputLine: false,
      HideDynamicInputInfo: true,
      ReserveMessageOnly: asked !== undefined && hasPanel,
    })
    if (!asked) return
    // The stored text is passed along with the prompt, and a text without a name is asked for by a
    // general word.
    if (hasPanel) this.setMessage('')
    else this.setMessage(asked.name || this.text('noun.property.textContent'), [], asked.format)
  }
  override onUpdate(): void {
    if (this.asked && !commandOf(this)?.externalUI) this.acquireString(false, true)
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // With a panel only that one ends it.
    return stage === SELECT || (source === 'enter' && !commandOf(this)?.externalUI)
  }
  override onStopStage(stage: number): void {
    super.onStopStage(stage)
    const { asked } = this
    if (!asked) return
    // Enter without typing leaves the text as it was. An empty string that was typed is kept,
    // since only null and undefined fall back.
    const format = this.values.typed?.text ?? asked.format
    // Makes a new array and a new record, so the earlier ones stay unchanged.
    this.annotations = this.annotations.with(stage - 1, { ...asked, format })
    // With two texts, stage 1 shows the changed preview and stage 2 ends the jig.
    if (stage === this.annotations.length) this.finish(this.annotations)
    else this.showFields(this.annotations)
  }

  private finish(annotations: ObjectAttrs[]): void {
    const entityId = this.entity?.selId
    // Without an owner the jig ends empty, and the command then stores nothing.
    this.end(entityId ? { entityId, annotations } : undefined)
  }
  override onCleanup(): void {
    if (this.entity) this.view.onSetModelRenderOpacity(this.entity, 0)
  }
}

export class UpdateAnnotationCmd extends BaseCmd<AnnotationChanges> {
  override initJig(attrs: this['attrs']) {
    return new UpdateAnnotationJig(attrs)
  }

  override onEnd(data?: AnnotationChanges): void {
    // Comes before the checks, so the selection is also dropped after a cancel.
    this.drawing.selectSet.reset()
    const owner = data && (this.drawing.getObject(data.entityId) as DbEntity | undefined)
    if (!data || !isTextOwner(owner)) return
    // Texts are matched by id, and one without a record counts as unchanged. Values are compared
    // by identity, which works for objects such as the position because the records are shallow
    // copies that share them.
    const changes = owner.annotations().flatMap((text) => {
      const record = data.annotations.find(({ id }) => id === text.selId)
      const { id: _id, ...changed } = record ?? {}
      const isChanged = Object.entries(changed).some(([key, value]) => text.attrs[key] !== value)
      return isChanged ? [{ text, changed }] : []
    })
    const values = valuesOf(data.annotations)
    // Compares with the current fields, so confirming them as they are is no change.
    const isRefilled = filledIn(owner).some(({ name, format }) => name in values && values[name] !== format)
    if (!changes.length && !isRefilled) return
    const changed = [...changes.map(({ text }) => text), ...(isRefilled ? [owner] : [])]
    void commitChanges(this, 'UpdateAnnotationCmd', changed, (transaction) => {
      if (isRefilled) {
        // Merges into this reference's own record. The block's field is not touched, so other
        // references keep their values.
        owner.replaceAttrs({ ...owner.attrs, edit: { ...owner.attrs.edit, ...values } })
        transaction.updateEntity(owner)
      }
      for (const { text, changed } of changes) {
        text.replaceAttrs({ ...text.attrs, ...changed })
        transaction.updateEntity(text)
      }
    })
    // If only texts have changed, the owner is not part of the transaction, so its caches are
    // cleared and the drawing is told about it here.
    owner.clearCaches()
    this.drawing.updateEntity(owner)
  }
}
