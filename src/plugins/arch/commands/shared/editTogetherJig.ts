import { BaseDlgJig } from '#commands/framework/panels/panelJigs.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { tell } from '#common/program/notify.ts'
import { type ParamField, shownParams } from '#common/program/paramFields.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { ArchCmd, type LayerOf } from './archCmd.ts'

const SELECT = 0
const HIDDEN = 100

export interface EditedTogether<V> {
  entities: DbEntity[]
  /** What was changed in the panel, and nothing else. */
  changes: Partial<V>
}

/** What the values of one kind of object are, and what they make of its record. */
export interface EditableKind<V extends object> {
  matches(entity: DbEntity): boolean
  fields(entity: DbEntity): readonly ParamField<V>[]
  valuesOf(entity: DbEntity): V
  changed(entity: DbEntity, changes: Partial<V>): ObjectAttrs
  /** Message identifier of what is asked for when nothing is selected. */
  ask: string
  /** What the kind is called, where the question names it. */
  called?: string
}

const isWritten = (kind: string): boolean => ['text', 'signedText', 'signedRows'].includes(kind)

const isRecord = (value: unknown): value is object => typeof value === 'object' && value !== null

/** Such as the left width of walls that differ at the right. */
const commonPart = <T extends object>(own: T, others: readonly unknown[]): T =>
  Object.fromEntries(
    Object.entries(own).filter(([key, value]) => others.every((other) => (other as ObjectAttrs)?.[key] === value)),
  ) as T

/**
 * Shows the values that the selected objects have in common; what is changed there goes for all of them. The drawing shows it at
 * once, and Enter or closing the panel makes one step of it.
 */
class EditTogetherJig<V extends object> extends BaseDlgJig<EditedTogether<V>> {
  private entities: DbEntity[] = []
  private changes: Partial<V> = {}
  private unlisten?: () => void

  constructor(
    attrs: ConstructorParameters<typeof BaseDlgJig>[0],
    private readonly kind: EditableKind<V>,
  ) {
    super(attrs)
  }

  private isEditable(entity: DbEntity): boolean {
    return this.kind.matches(entity) && entity.editable && !entity.locked
  }

  override onPrepare(): void {
    const { drawing, attrs } = this
    const picked = attrs.entity ?? drawing.getObject(attrs.entityId)
    const selected = drawing.selectSet.data.filter((entity) => this.isEditable(entity))
    // A double click means the selection when it hits one of it.
    const entities = picked && !selected.includes(picked) ? [picked].filter((one) => this.isEditable(one)) : selected
    if (entities.length) {
      this.initialStage = SELECT + 1
      this.open(entities)
    } else if (picked) {
      tell('tips.select.locked', {}, 'warning')
      this.cancel()
    }
  }

  private open(entities: DbEntity[]): void {
    const { kind, drawing } = this
    this.entities = entities
    const [first] = entities
    const params = shownParams(kind.fields(first), this.commonValues(entities))
    const title = `cmd.${this.attrs.cmd?.attrs.cmdName}`
    this.showDlg('paramPanel', { title, fields: kind.fields(first), params }, (type, data) => {
      if (type === 'change' || type === 'confirm') this.take(params, data)
      if (type !== 'change' && this.isRunning) this.finish()
    })
    this.unlisten = drawing.events.onDestroyEntity.addEventListener(() => this.forgetErased())
  }

  /** What one has and another hasn't is not shown as if all had it. */
  private commonValues([first, ...others]: readonly DbEntity[]): V {
    const { kind } = this
    const values = { ...kind.valuesOf(first) }
    const rest = others.map((entity) => kind.valuesOf(entity))
    const varies = `*${this.text('noun.property.multi')}*`
    const written = new Set(kind.fields(first).flatMap(({ field, kind: type }) => (isWritten(type) ? field : [])))
    for (const key of Object.keys(values) as Extract<keyof V, string>[]) {
      const own = JSON.stringify(values[key])
      if (rest.every((other) => JSON.stringify(other[key]) === own)) continue
      const isList = Array.isArray(values[key])
      if (isRecord(values[key]) && !isList)
        values[key] = commonPart(
          values[key],
          rest.map((other) => other[key]),
        )
      else values[key] = (written.has(key) ? varies : isList ? [] : undefined) as V[typeof key]
    }
    return values
  }

  /** A colleague may erase them meanwhile. */
  private forgetErased(): void {
    const left = this.entities.filter((entity) => !entity.isDestroyed())
    if (!this.isRunning || left.length === this.entities.length) return
    this.entities = left
    if (left.length) this.show()
    else {
      tell('tips.selectionErased', {}, 'warning')
      this.cancel()
    }
  }

  private take(before: V, data: V): void {
    const keys = Object.keys(data) as (keyof V)[]
    const changed = keys.filter((key) => data[key] !== before[key] || key in this.changes)
    this.changes = Object.fromEntries(changed.map((key) => [key, data[key]])) as Partial<V>
    this.show()
  }

  /** Copies with the new values stand in for the objects, which stay as they are until the end. */
  private show(): void {
    const { entities, changes, kind, view } = this
    view.onSetModelRenderOpacity(entities, HIDDEN)
    const copies = entities.map((entity) => {
      const { id: _id, cid: _cid, extractId: _content, ...record } = kind.changed(entity, changes)
      return { ...record, typeName: entity.typeName }
    })
    this.setPreviewEntities('changed', copies)
  }

  private finish(): void {
    const { entities, changes } = this
    this.end(entities.length && Object.keys(changes).length ? { entities, changes } : undefined)
  }

  override onStartStage(stage: number): void {
    const { kind } = this
    this.setIsUseSnapControls(false)
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    if (stage !== SELECT) {
      this.setMessage(this.text('arch.editTogether'))
      return
    }
    this.setCursor('rect')
    this.setMessage(this.text(kind.ask, { A: kind.called ?? '' }))
    void this.acquireSelectionSet([], undefined, {
      filterFunction: (entity) => this.isEditable(entity),
      cancelWithoutSelection: true,
      hideSelectedGripPoints: true,
      isReset: true,
    })
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return source === 'enter'
  }
  override onStopStage(stage: number): void {
    if (stage === SELECT) this.open(this.drawing.selectSet.data)
    else this.finish()
  }

  override cleanup(): void {
    this.unlisten?.()
    if (this.entities.length) this.view.onSetModelRenderOpacity(this.entities, 0)
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}

/** Changes some objects of a kind at once, in one step. */
export abstract class EditTogetherCmd<V extends object> extends ArchCmd<EditedTogether<V>> {
  protected abstract readonly kind: EditableKind<V>
  /** What is stored for them, with what that needs. */
  protected storable(changes: Partial<V>, _transaction: BatchRequestTransaction): Partial<V> {
    return changes
  }
  /** Nothing when the object stays where it lies. */
  protected layerFor?(record: ObjectAttrs, layerOf: LayerOf): string | undefined

  override initJig(attrs: this['attrs']) {
    return new EditTogetherJig(attrs, this.kind)
  }
  override onEnd(edit?: EditedTogether<V>): Promise<unknown> | undefined {
    const entities = edit?.entities.filter((entity) => !entity.isDestroyed()) ?? []
    if (!edit || !entities.length) return undefined
    return this.commit((transaction, layerOf) => {
      const changes = this.storable(edit.changes, transaction)
      for (const entity of entities) {
        const record = this.kind.changed(entity, changes)
        const layerId = this.layerFor?.(record, layerOf) ?? entity.attrs.layerId
        entity.replaceAttrs({ ...entity.attrs, ...record, layerId })
        transaction.updateEntity(entity)
      }
    }, entities)
  }
}
