import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { inSlices, nextTurn } from '#common/slices.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { TextSearchResult } from '#database/entities/text/baseText.ts'
import { bboxContain, bboxToPoints, centerPos, expandBbox } from '#geometry/base/bboxMath.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'
import { commandOf } from '../../framework/panels/panelJigs.ts'
import type { StepSource } from '../../framework/input/vocabulary.ts'
import { canBeReplaced, replacedRecords } from './replacement.ts'

export interface TextSearchData {
  /** What was changed. */
  targetIds: string[]
}

/** What a panel can do with the texts. */
export interface TextSearchPanel {
  /** Leaves the page time for others. Nothing when it was given up. */
  search(text: string, signal: AbortSignal): Promise<TextSearchResult[] | undefined>
  show(result?: TextSearchResult): void
  /** One step of its own, every time. */
  replaceText(find: string, replacement: string, results: readonly TextSearchResult[]): void
}

/** The changed objects, as one step. */
export function storeChanged(host: Parameters<typeof commitChanges>[0], { targetIds }: TextSearchData): void {
  const changed = targetIds.flatMap((id) => host.drawing.getObject(id) ?? [])
  if (!changed.length) return
  void commitChanges(host, 'TextSearchCmd', changed, (transaction) => {
    for (const object of changed) transaction.updateEntity(object)
  })
}

type Searched = DbEntity & { getTextsBySearch?(text: string): TextSearchResult[] }

/** Milliseconds of searching at a time. */
const SEARCH_TIME = 12

const FIND = 0
const REPLACE_BY = 1
const VISIT = 2

/** Finds texts, shows one after the other and replaces what is wanted. A panel may take the questions over. */
export class TextSearchJig extends BaseJig<TextSearchData> {
  private find = ''
  private replacement?: string
  private results: TextSearchResult[] = []
  private at = 0
  /** The records that changed objects had when the command came to them. */
  private readonly before = new Map<DbEntity, ObjectAttrs>()

  private get hasPanel(): boolean {
    return commandOf(this)?.externalUI !== undefined
  }

  override onPrepare(): void {
    this.drawing.selectSet.reset()
    const panel: TextSearchPanel = {
      search: (text, signal) => this.searchInSlices(text, signal),
      show: (result) => this.show(result),
      replaceText: (find, replacement, results) => {
        this.replaceText(find, replacement, results)
        // The panel may stay open for long, and others want to see what was changed.
        const targetIds = this.changedIds
        this.before.clear()
        storeChanged(this, { targetIds })
      },
    }
    commandOf(this)?.showExternalUI({ ...panel }, (_data, type) => {
      if (type === 'cancel') this.cancel()
      else if (type !== 'apply') this.finish()
    })
  }

  search(text: string): TextSearchResult[] {
    return text ? (this.drawing.activeEntities as Searched[]).flatMap((entity) => this.textsIn(entity, text)) : []
  }
  private textsIn(entity: Searched, text: string): TextSearchResult[] {
    const found = entity.display ? (entity.getTextsBySearch?.(text) ?? []) : []
    // Whoever only reads may look for texts as well.
    const isReading = this.drawing.mode === DrawingMode.read
    return found.map((one) => ({ ...one, canEdit: !isReading && canBeReplaced(entity, one) }))
  }
  private async searchInSlices(text: string, signal: AbortSignal): Promise<TextSearchResult[] | undefined> {
    const found: TextSearchResult[] = []
    const look = (entity: Searched) => {
      for (const one of this.textsIn(entity, text)) found.push(one)
    }
    // Whatever has led to it, such as a replacement, is seen first.
    await nextTurn()
    const entities = text ? [...(this.drawing.activeEntities as Searched[])] : []
    const isWhole = await inSlices(entities, look, { budget: SEARCH_TIME, signal, pause: nextTurn })
    return isWhole ? found : undefined
  }

  /** The object whose text may be written anew. */
  private replaceable({ canEdit, objectId }: TextSearchResult): DbEntity | undefined {
    const entity = canEdit ? (this.drawing.getObject(objectId) as DbEntity | undefined) : undefined
    return entity?.locked ? undefined : entity
  }

  /** Changes the objects at once, so that everybody sees what the end will store. */
  replaceText(find: string, replacement: string, results: readonly TextSearchResult[]): void {
    const changed = new Set<DbEntity>()
    for (const result of results) {
      const entity = this.replaceable(result)
      const records = entity ? replacedRecords(entity, result, find, replacement) : []
      if (!entity || !records.length) continue
      // What belongs to it is stored with it.
      for (const object of [entity, ...records.map(([one]) => one)])
        if (!this.before.has(object)) this.before.set(object, object.attrs)
      for (const [object, attrs] of records) object.replaceAttrs(attrs)
      changed.add(entity)
    }
    if (changed.size) this.drawing.updateEntity([...changed])
  }

  // ----- question after question -----

  override onStartStage(stage: number): void {
    this.setCursor(undefined)
    const isText = stage !== VISIT
    const { hasPanel } = this
    this.setUserInputControls({
      ...{ DrawAcquireInputLine: false, HideDynamicInputInfo: true, TreatSpaceAsEnter: !isText },
      // The panel has the fields.
      ReserveMessageOnly: hasPanel,
    })
    if (hasPanel) return
    if (stage === FIND) this.setMessage(this.text('cmd.textSearch.find'))
    else if (stage === REPLACE_BY) this.setMessage(this.text('cmd.textSearch.replaceBy', { C: this.results.length }))
    else this.visit()
  }

  override onUpdate(stage: number): void {
    if (!this.hasPanel && stage !== VISIT) this.acquireString(false, true)
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (this.hasPanel || source === 'click') return false
    const { typed } = this.values
    if (stage === FIND) {
      this.find = typed?.text ?? ''
      this.results = this.search(this.find)
      if (this.find && !this.results.length) this.setHint(this.text('cmd.textSearch.notFound'))
      return this.results.length > 0
    }
    if (stage === REPLACE_BY) this.replacement = typed?.text
    return true
  }

  override onStopStage(stage: number): void {
    if (stage === VISIT) this.next()
    // Where nothing may be replaced, nobody is asked for a replacement.
    else if (stage === FIND && !this.results.some((result) => this.replaceable(result))) this.resetStage(VISIT)
  }

  private get current(): TextSearchResult {
    return this.results[this.at]
  }

  /** Frames a text, and brings it into the middle when it is out of sight. Without one nothing is framed. */
  private show(result?: TextSearchResult): void {
    if (!result) {
      this.setPreviewEntity('frame')
      return
    }
    const { view } = this
    const { textBBox } = result
    const box = expandBbox(textBBox, (textBBox.maxY - textBBox.minY) / 4)
    if (!bboxContain(view.viewBbox, box)) view.zoomToPoint?.(centerPos(box))
    const frame = { typeName: ObjectNameEnum.Polygon, points: bboxToPoints(box), closed: true }
    this.setPreviewEntity('frame', { ...frame, color: DEFAULT_COLOR.selectColor, lineType: 'Continuous' })
  }

  private visit(): void {
    const { current } = this
    const canReplace = this.replacement !== undefined && this.replaceable(current) !== undefined
    this.show(current)
    const replace = [
      { intlId: 'word.replace', abbreviation: 'R', handle: () => this.replaceHere() },
      { intlId: 'cmd.textSearch.all', abbreviation: 'A', handle: () => this.replaceRest() },
    ]
    this.setMessage(this.text('cmd.textSearch.hit', { A: this.at + 1, B: this.results.length }), [
      ...(canReplace ? replace : []),
      { intlId: 'cmd.textSearch.next', abbreviation: 'N', handle: () => this.next(), isDefault: true },
      { intlId: 'cmd.exit', abbreviation: 'X', handle: () => this.finish() },
    ])
  }

  private next(): void {
    this.at++
    if (this.at < this.results.length) this.resetStage(VISIT)
    else this.finish()
  }
  private replaceHere(): void {
    this.replaceText(this.find, this.replacement ?? '', [this.current])
    this.next()
  }
  private replaceRest(): void {
    this.replaceText(this.find, this.replacement ?? '', this.results.slice(this.at))
    this.finish()
  }

  private get changedIds(): string[] {
    return [...this.before.keys()].map((entity) => entity.selId)
  }
  private finish(): void {
    this.end({ targetIds: this.changedIds })
  }

  /** What nobody has stored looks as it did. */
  override onCancel(): void {
    for (const [entity, attrs] of this.before) entity.replaceAttrs(attrs)
    if (this.before.size) this.drawing.updateEntity([...this.before.keys()])
  }
}
