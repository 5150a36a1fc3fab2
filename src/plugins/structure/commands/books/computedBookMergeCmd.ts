/*
 * Builds a new calculation book from a copy of the first one picked, leaving the picked books as
 * they are. The jig collects the books either by frames, whose base points follow from the
 * alignment, or by free selections with a base point picked for each, and then asks for the
 * insertion point. onEnd pairs the texts of the first book with those of the others and computes
 * new contents, called deltas, keyed by the original entity. These go onto the copies, and a note
 * and a frame are added. The subType decides between merging values and comparing ratios.
 */
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { copyModels } from '#commands/framework/previews/motion.ts'
import { formatDate } from '#common/page/page.ts'
import { tell } from '#common/program/notify.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { VerticalMode } from '#database/entities/text/layoutTypes.ts'
import { upsertLayerByAttrs } from '#database/layers/layers.ts'
import { bboxToPoints, mergeBboxArray, translateBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { sub } from '#geometry/base/vec.ts'
import { ArchCmd } from '../../../arch/commands/shared/archCmd.ts'
import { LocalStorageKey } from '../../names.ts'
import { BOOK_LAYER, createBorder } from '../../objects/frame/calculationFileInfo.ts'
import { queueDrawn, textRecord } from '../../shared/drawn.ts'
import {
  type AlignType,
  alignTypes,
  type Book,
  bookOf,
  calculateBoolLayers,
  calculationOf,
  type CompareRatio,
  compareRatioValue,
  formOf,
  generateTextDelta,
  greatest,
  hasRatios,
  isBookFrame,
  pairTexts,
  type RatioResult,
  textsOf,
} from './books.ts'

type Params = CompareRatio & { alignType: AlignType }

interface BookMerge {
  /** That on which the others lie comes first. */
  books: Book[]
  insertPoint: Point
  compareRatio: CompareRatio
}

/**
 * There are two ways through: method, frames, insertPoint, or method, ranges, basePoints,
 * insertPoint. ranges and basePoints are repeated, once for each book.
 */
type Step = 'method' | 'frames' | 'ranges' | 'basePoints' | 'insertPoint'

const merge = (key: string) => `structure.computedBookMerge.${key}`

/** Asks for the books, by their frames or by what is selected, and for the place of the result. */
class ComputedBookMergeJig extends ParamsJig<Params, BookMerge> {
  /** Ratios are compared, in place of merging the books. */
  private readonly isComparing = Boolean(this.attrs.subType)
  /**
   * Field initialisers run from top to bottom, so isComparing has to be declared above this one.
   */
  override readonly title = this.isComparing ? 'structure.computedBookCompare' : undefined
  readonly fields: readonly ParamField<Params>[] = [
    {
      ...{ field: 'alignType', message: merge('align'), kind: 'select', default: '1' },
      options: alignTypes.map((value) => ({ value, message: merge(`align.${value}`) })),
    },
    ...(['minRatio', 'maxRatio'] as const).map((field, i) => ({
      ...{ field, message: merge(field), kind: 'number', default: i ? 1.1 : 0.9, min: 0, step: 0.05 },
      when: () => this.isComparing,
    })),
  ]
  /**
   * The key doesn't depend on the mode, so merging and comparing share their stored settings.
   */
  protected override get storageKey(): string {
    return LocalStorageKey.COMPUTED_COMPARE_DLG
  }

  private step: Step = 'method'
  private frames: readonly DbEntity[] = []
  /**
   * ranges and basePoints belong together by index; entry 0 is the base book. Both stay empty when
   * frames are picked.
   */
  private ranges: (readonly DbEntity[])[] = []
  private basePoints: Point[] = []
  private point?: Point

  /**
   * Used by the keywords, which switch steps without passing through onStopStage.
   */
  private go(step: Step): void {
    this.step = step
    this.resetStage()
  }

  /**
   * By frames, bookOf gets the alignment as its second argument; by ranges it gets the picked
   * point. The latter needs a base point for each range, so it is to be read only once both lists
   * are equally long.
   */
  private get books(): Book[] {
    if (this.frames.length) return this.frames.map((frame) => bookOf([frame], this.params.alignType))
    return this.ranges.map((entities, i) => bookOf(entities, this.basePoints[i]))
  }

  private get prompt(): [message: string, keywords?: Keyword[]] {
    const { ranges, basePoints } = this
    const keyword = (name: string, abbreviation: string, step: Step, more?: Partial<Keyword>): Keyword => ({
      ...{ intlId: merge(name), abbreviation, skipEnter: true, handle: () => this.go(step) },
      ...more,
    })
    switch (this.step) {
      case 'method':
        return [
          this.text(this.isComparing ? 'structure.computedBookCompare.rangeSureMethods' : merge('rangeSureMethods')),
          [keyword('outFrame', '1', 'frames', { isDefault: true }), keyword('selectRange', '2', 'ranges')],
        ]
      case 'frames':
        return [this.text(merge('selectBaseBookOutFrame'))]
      case 'ranges':
        if (!ranges.length) return [this.text(merge('pickBaseBookRange'))]
        // The base book counts in ranges.length but not in the numbering: with just the base
        // picked, num is 1 for the first book to be merged. The keyword to finish appears from two
        // ranges on.
        return [
          this.text(merge('mergeBookNumRange'), { num: ranges.length }),
          ranges.length > 1 ? [keyword('endSelect', 'E', 'basePoints')] : [],
        ]
      case 'basePoints':
        if (!basePoints.length) return [this.text(merge('clickKBaseBookBasePt'))]
        return [this.text(merge('pickMergeBookNumBasePt'), { num: basePoints.length })]
      default:
        return [this.text(merge('clickInsertPt'))]
    }
  }
  private get isPointing(): boolean {
    return this.step === 'basePoints' || this.step === 'insertPoint'
  }

  override onStartStage(): void {
    const { step, isPointing } = this
    this.setIsUseSnapControls(isPointing)
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: !isPointing })
    this.setCursor(isPointing ? 'cross' : 'rect')
    this.setMessage(...this.prompt)
    // The steps that remain choose a keyword or a point and need no selection.
    if (step !== 'frames' && step !== 'ranges') return
    void this.acquireSelectionSet([], undefined, {
      ...{ isReset: true, hideSelectedGripPoints: true },
      filterFunction: step === 'frames' ? isBookFrame : undefined,
    })
  }

  override onUpdate(): void {
    if (!this.isPointing) return
    // When no point can be acquired, the last one is kept, so the preview doesn't vanish.
    this.point = this.acquirePoint()?.point ?? this.point
    if (this.step !== 'insertPoint' || !this.point) return
    // The base book's box is moved by the way from its base point to the cursor: with the base
    // point at (2, 3) and the cursor at (12, 3) it shifts by (10, 0). onEnd moves the copies in
    // the same way.
    const [{ box, basePoint }] = this.shown
    const points = bboxToPoints(translateBbox(box, sub(this.point, basePoint)))
    this.setPreviewEntity('place', { typeName: ObjectNameEnum.Polygon, points })
  }
  /**
   * Filled once by toInsertPoint, so that books isn't computed anew on each mouse move. It must
   * not be empty in the last step, as onUpdate takes its first entry unchecked.
   */
  private shown: Book[] = []

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    const { data: picked } = this.drawing.selectSet
    const count = picked.length
    // Enter doesn't accept the point under the cursor, but does accept a typed one.
    if (this.isPointing)
      return (this.point !== undefined && source !== 'enter') || this.values.typed?.point !== undefined
    if (source !== 'enter' || this.step === 'method') return false
    // Each frame is a book of its own, while a free selection is one book as a whole. Nothing
    // selected gives no book, so the check for calculations below passes and the count decides.
    const books = this.step === 'frames' ? picked.map((frame) => [frame]) : count ? [picked] : []
    if (books.some((book) => !calculationOf(book).length)) {
      this.setHint(this.text(merge('empty')))
      return false
    }
    // Enter on an empty selection ends the picking of ranges, but not before there are two of
    // them.
    if (this.step === 'ranges') return count > 0 || this.ranges.length > 1
    // Ratios are those of two books.
    const isEnough = this.isComparing ? count === 2 : count > 1
    if (!isEnough) this.setHint(this.text(merge(this.isComparing ? 'needTwo' : 'needMore')))
    return isEnough
  }

  override onStopStage(): void {
    const { selectSet } = this.drawing
    if (!this.isPointing) {
      // Copied before the reset, since the jig keeps the list beyond this selection.
      const picked = [...selectSet.data]
      selectSet.reset()
      if (this.step === 'frames') {
        this.frames = picked
        this.toInsertPoint()
      } else if (picked.length) {
        this.ranges.push(picked)
        // A comparison takes two books, so it goes on to the base points without waiting for an
        // empty Enter.
        if (this.isComparing && this.ranges.length === 2) this.step = 'basePoints'
      } else this.step = 'basePoints'
      return
    }
    const { point } = this
    if (!point) return
    if (this.step === 'basePoints') {
      this.basePoints.push(point)
      // The step stays at basePoints until each range has its point. With three ranges the third
      // point leads on to the insertion point.
      if (this.basePoints.length === this.ranges.length) this.toInsertPoint()
      return
    }
    const { minRatio, maxRatio } = this.params
    this.end({ books: this.books, insertPoint: point, compareRatio: { minRatio, maxRatio } })
  }
  private toInsertPoint(): void {
    // This follows the push of the last base point, as books would otherwise lack it. The point is
    // cleared so that this last base point isn't taken as the insertion point.
    this.shown = this.books
    this.point = undefined
    this.step = 'insertPoint'
  }
  override onCleanup(): void {
    this.drawing.selectSet.reset()
  }
}

/** Makes one calculation book of several, with the greater values, or says how the ratios of two relate. */
export default class ComputedBookMergeCmd extends ArchCmd<BookMerge> {
  protected readonly label = 'ComputedBookMergeCmd'

  override initJig(attrs: this['attrs']) {
    return this.isRefusedInBlock() ? undefined : new ComputedBookMergeJig(attrs)
  }

  /** New contents for texts of the first book, and what the tip says of them. */
  private merged([base, ...others]: Book[]): { deltas: Map<DbEntity, string>; tip: string } {
    const layers = calculateBoolLayers(this.drawing)
    const own = textsOf(base, layers)
    // Keyed by the base book's entity, so one text gathers its partners from all the other books:
    // T paired with U in the second and V in the third gives others [U, V], which greatest then
    // weighs in one go.
    const found = new Map<DbEntity, { text: string; others: string[] }>()
    for (const book of others)
      for (const [{ entity, text }, other] of pairTexts(own, textsOf(book, layers), formOf)) {
        const pair = found.get(entity) ?? { text, others: [] }
        pair.others.push(other.text)
        found.set(entity, pair)
      }
    const deltas = new Map<DbEntity, string>()
    for (const [entity, pair] of found) {
      const { runs, isChanged } = greatest(pair.text, pair.others)
      if (isChanged) deltas.set(entity, JSON.stringify(runs))
    }
    // total counts the base texts that found a partner, count those among them whose content
    // changes.
    return { deltas, tip: this.text('tip', { count: deltas.size, total: found.size }) }
  }

  private compared([base, other]: Book[], ratio: CompareRatio): { deltas: Map<DbEntity, string>; tip: string } {
    const layers = calculateBoolLayers(this.drawing)
    // compareRatioValue is handed found and status and its result isn't used: both are filled in
    // place, so they are to be read only after the loop.
    const found: { ent: DbEntity; textCompare: RatioResult[] }[] = []
    const status = { inCompareRatio: 0, outCompareRatio: 0 }
    const kindOf = ({ text, layer }: { text: string; layer: string }) => (hasRatios(text) ? layer : undefined)
    for (const [own, its] of pairTexts(textsOf(base, layers), textsOf(other, layers), kindOf))
      compareRatioValue(own.text, its.text, own.entity, found, ratio, status)
    const deltas = new Map(found.map(({ ent, textCompare }) => [ent, generateTextDelta(textCompare)]))
    const { inCompareRatio: inside, outCompareRatio: outside } = status
    return { deltas, tip: this.text('ratioTip', { inside, outside }) }
  }
  private text(key: string, values: Record<string, number>): string {
    return this.editor.intl.formatMessage({ id: merge(key) }, values)
  }

  override onEnd(data?: BookMerge): void {
    if (!data) return
    const { books, insertPoint, compareRatio } = data
    const { drawing, attrs } = this
    const { deltas, tip } = attrs.subType ? this.compared(books, compareRatio) : this.merged(books)
    const [{ entities, basePoint }] = books
    // A comparison without any result draws nothing. A merge that changes nothing still goes on
    // and yields a copy, with a note in another colour.
    if (attrs.subType && !deltas.size) {
      tell(merge('noRatios'), {}, 'warning')
      return
    }
    void this.commit((transaction) => {
      // copies follow the order of entities, so index i links a copy to the original under which
      // its delta is stored. Replacing attrs on the copy leaves the original alone.
      const copies = copyModels(transaction, entities, [{ translate: sub(insertPoint, basePoint) }])
      entities.forEach((entity, i) => {
        const delta = deltas.get(entity)
        if (delta) copies[i].replaceAttrs({ ...copies[i].attrs, delta } as typeof entity.attrs)
      })
      // Measured after the new contents are in, because they can change the extent of a text.
      const box = mergeBboxArray(copies.map((copy) => copy.bbox()))
      // A fiftieth of the width: a book 5000 wide gets a margin of 100, and its note stands 200
      // above the upper edge, ending at the right one.
      const margin = (box.maxX - box.minX) / 50
      const [note] = queueDrawn(transaction, [
        {
          ...textRecord(drawing, tip, {
            ...{ position: { x: box.maxX, y: box.maxY + 2 * margin }, fontSize: 300, alignment: 'end' },
            ...{ verticalMode: VerticalMode.bottom, color: deltas.size ? '134' : '212', layer: BOOK_LAYER },
          }),
          widthFactor: 0.7,
        },
      ])
      const params = { outsideOffestDis: margin, settingColorVal: 'ByLayer' }
      const title = this.editor.intl.formatMessage(
        attrs.subType ? 'structure.computedBookCompare' : 'cmd.computedBookMerge',
      )
      const info = [{ key: title, value: formatDate(Date.now(), true) }]
      // The border is laid around the copies' box, measured without the note, but the note is
      // recorded among the frame's entities.
      const frame = createBorder(box, transaction, { params }, upsertLayerByAttrs(transaction, BOOK_LAYER), info)
      // Without parameters there is nothing to bring up to date.
      frame.updateEntitiesIds([...copies, note].map(({ selId }) => selId))
    })
  }
}
