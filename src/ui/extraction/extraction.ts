import { EventManager } from '#common/events.ts'
import { UnitsEnum } from '#common/numbers/linearUnits.ts'
import { formatMessage } from '#common/program/messages.ts'
import { tell } from '#common/program/notify.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { ViewHost } from '#commands/framework/host.ts'
import type { DbDrawing, LayoutLike } from '#database/core/drawing/drawing.ts'
import type { ActionItem } from '#database/core/drawing/drawingEvents.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbCircle } from '#database/entities/circle/circle.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import { isDbMechanicalSequence } from '#database/entities/partSequence/partSequence.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { VerticalMode } from '#database/entities/text/layoutTypes.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { bboxToPoints, boxesMeet, genRect } from '#geometry/base/bboxMath.ts'
import { distance } from '#geometry/base/vec.ts'
import { getPreview } from './excel/pictures.ts'
import { findKeyEntities, isFramed, itemsBeside, type KeySymbol } from './keySymbols/find.ts'
import { balloonHeight, matchNumbers, type NumberedText, placeBalloons } from './rows/balloons.ts'
import { isSuspicious } from './rows/dimensionRow.ts'
import {
  contentOf,
  cornersOfItem,
  dealLeader,
  dimensionItems,
  type ExtractItem,
  isText,
  linesOf,
  otherItems,
} from './rows/entityRows.ts'
import { looseItems, requirementItems } from './rows/textRows.ts'
import { type ExtractRow, indexCalc, numbersOf } from './rows/row.ts'
import { type ToleranceRow, withTolerance } from './rows/tolerances.ts'
import { inUnit, type SizeUnit, unitOf } from './rows/units.ts'

/** What the list needs of an editor. */
export interface ExtractionView extends ViewHost {
  zoomByBbox(box: Bbox): void
}

export type SortKey = 'pos' | 'num'

/** Of dimensions that somebody typed over. */
const SUSPICIOUS = '#a23dc8'
/** The height of dimension texts on paper, from which the scale of a drawing is read. */
const PAPER_HEIGHT = 2.5
/** Of a balloon's radius from its text, and how far away from its dimension it may stand. */
const RADIUS = 0.7
const REACH = 8

const ROW_PICTURE = { width: 200, height: 200 }

/** How far from its symbol a key dimension is, on paper. */
const BLOCK_REACH = 1.5
const TEXT_REACH = 2

const isBalloon = ({ attrs }: DbEntity) =>
  (attrs.customedProps as { isSeqNum?: boolean } | undefined)?.isSeqNum === true

const dimensionsFirst = (items: readonly ExtractItem[]): ExtractItem[] => [
  ...items.filter(({ dimension }) => dimension),
  ...items.filter(({ dimension }) => !dimension),
]

/** The dimensions of a drawing as a list: what the user selects in one is selected in the other. */
export class DimensionExtractEngine {
  /** The rows, their marks or their numbers are different. */
  readonly changed = new EventManager()
  checked: ReadonlySet<string> = new Set()
  rows: ExtractRow[] = []
  /** What the balloons say. Rows without a number have none. */
  numbers: ReadonlyMap<string, number> = new Map()
  start = 1
  unit: SizeUnit
  sortKey: SortKey = 'pos'
  /** The numbers that were found in the drawing are shown. */
  showOriginNum = false
  /** Dimensions come first. What was erased keeps its place, since undo may bring it back. */
  private known: ExtractItem[] = []
  tolerances: readonly ToleranceRow[] = []
  private found: ReadonlyMap<string, string> = new Map()
  /** What was put into the drawing stays true, whatever becomes of the rows. */
  private balloons?: ReadonlyMap<string, number>
  private hidden: DbEntity[] = []
  private colored: DbEntity[] = []
  private isSelecting = false
  /** Nothing while the dimensions are those of the model. */
  private readonly sheet?: LayoutLike
  private readonly ends: (() => void)[]

  constructor(readonly view: ExtractionView) {
    const { events, activeLayout, systemVariable } = this.drawing
    this.unit = unitOf(systemVariable.insertUnits)
    // Sheets mostly show the dimensions of the model.
    const isOnPaper = activeLayout?.entities().some((entity) => entity.isDimension && !entity.isDestroyed())
    this.sheet = isOnPaper ? activeLayout : undefined
    this.gather(this.entities)
    this.ends = [
      events.onCompleteSelect.addEventListener(() => !this.isSelecting && this.readSelection()),
      events.onCompleteCommit.addEventListener((actions) => this.follow(actions)),
    ]
    this.renew()
    this.readSelection()
  }

  get drawing(): DbDrawing {
    return this.view.drawing
  }
  private get entities(): DbEntity[] {
    return (this.sheet ?? this.drawing).entities()
  }
  private get items(): ExtractItem[] {
    return this.known.filter(({ content }) => !content.isDestroyed())
  }
  private get dimensions(): ExtractItem[] {
    return this.items.filter(({ dimension }) => dimension)
  }

  /** Shows the drawing as it was before. */
  dispose(): void {
    for (const end of this.ends) end()
    this.showAll()
    this.view.onInitModelRenderColor(this.colored.filter((entity) => !entity.isDestroyed()))
  }

  // ----- entities and rows -----

  private readonly search = (box: Bbox): DbEntity[] =>
    this.sheet
      ? this.sheet.entities().filter((entity) => boxesMeet(entity.bbox(), box))
      : this.drawing.searchEntities(box)

  private gather(entities: readonly DbEntity[], isAsked = false): void {
    const seen = entities.filter((entity) => !entity.isDestroyed() && entity.display && !isBalloon(entity))
    const atLeaders = new Set(seen.map((entity) => dealLeader(entity, this.search)))
    const dimensions = seen.flatMap(dimensionItems)
    this.known = dimensionsFirst([...this.items, ...dimensions])
    const texts = seen.filter(isText).filter((text) => !atLeaders.has(text))
    const together = [...looseItems(texts), ...requirementItems(seen, texts, this.radio)]
    const taken = new Set<DbEntity | undefined>([
      ...atLeaders,
      ...[...dimensions, ...together].flatMap(({ content, parts = [] }) => [content, ...parts]),
    ])
    const alone = seen.filter((entity) => !taken.has(entity) || (!isText(entity) && atLeaders.has(entity)))
    this.known.push(...together, ...alone.flatMap((entity) => otherItems(entity, this.search, isAsked)))
  }

  /** The rows from what is known, in their order. */
  private renew(): void {
    const { insertUnits = UnitsEnum.Millimeters } = this.drawing.systemVariable
    const rows = this.items.map(({ dimension, showText, allShowText }) => {
      const row = dimension ? withTolerance(showText, this.tolerances) : showText
      return { ...inUnit(row, insertUnits, this.unit, allShowText), originNum: this.found.get(row.id) ?? '' }
    })
    this.rows = indexCalc(rows)
    this.numbers = this.balloons ?? numbersOf(this.rows, this.start)
    this.changed.dispatch()
  }

  /** What others, undo and this window do to the entities shows in the rows. */
  private follow(actions: readonly ActionItem[]): void {
    const touched = new Map(
      actions.flatMap(({ entity }) => (entity instanceof DbEntity ? [[entity.selId, entity]] : [])),
    )
    const isTouched = ({ content, parts = [] }: ExtractItem) =>
      [content, ...parts].some((one) => touched.has(one.selId))
    if (!this.known.some(isTouched)) return
    const done = new Set<DbEntity>()
    this.known = this.known.flatMap((item) => {
      if (!isTouched(item)) return [item]
      // Undo may have made it anew.
      const content = touched.get(item.content.selId) ?? item.content
      if (content.isDestroyed()) return [item]
      if (done.has(content)) return []
      done.add(content)
      if (item.read && content === item.content) return item.read()
      return item.dimension ? dimensionItems(content) : otherItems(content, this.search, true)
    })
    this.renew()
    this.readSelection()
  }

  /** The selected entities that have no row yet. */
  addSelected(): boolean {
    const known = new Set(this.items.map(({ content }) => content))
    const fresh = this.drawing.selectSet.data.filter((entity) => !known.has(entity))
    const before = this.items.length
    this.gather(fresh, true)
    if (this.items.length === before) return false
    this.renew()
    this.readSelection()
    return true
  }

  removeItem(ids: ReadonlySet<string>): void {
    this.select(ids, false)
    this.known = this.items.filter(({ showText }) => !ids.has(showText.id))
    this.renew()
    void this.clearBalloons()
  }

  // ----- selection -----

  private readSelection(): void {
    const { selectSet } = this.drawing
    this.checked = new Set(this.items.flatMap(({ content, showText }) => (selectSet.has(content) ? [showText.id] : [])))
    this.changed.dispatch()
  }

  /** Checks rows; their entities are selected, as long as one of their rows is checked. */
  select(ids: ReadonlySet<string>, isOn: boolean): void {
    const checked = new Set(this.checked)
    for (const id of ids) isOn ? checked.add(id) : checked.delete(id)
    this.check(checked)
  }
  check(checked: ReadonlySet<string>): void {
    const { selectSet } = this.drawing
    const wanted = new Set(this.items.flatMap(({ content, showText }) => (checked.has(showText.id) ? [content] : [])))
    const own = new Set(this.items.map(({ content }) => content))
    this.isSelecting = true
    try {
      selectSet.removeEntities(selectSet.data.filter((entity) => own.has(entity) && !wanted.has(entity)))
      selectSet.addEntities(wanted)
    } finally {
      this.isSelecting = false
    }
    this.checked = checked
    this.changed.dispatch()
  }

  /** What the row describes, alone. */
  async pictureOf(id: string): Promise<string | undefined> {
    const item = this.items.find(({ showText }) => showText.id === id)
    const models = item && [...new Set([item.content, ...(item.parts ?? [])])]
    return models && (await getPreview(this.drawing, models, ROW_PICTURE))?.base64
  }

  zoomTo(id: string): void {
    const item = this.items.find(({ showText }) => showText.id === id)
    const { activeLayout } = this.drawing
    const isShown = this.sheet ? activeLayout === this.sheet : !activeLayout || activeLayout.activeViewport
    if (!item || !isShown) return
    const { minX, minY, maxX, maxY } = item.content.bbox()
    const least = 10 * this.radio
    const [width, height] = [Math.max(maxX - minX, least), Math.max(maxY - minY, least)]
    const [x, y] = [(minX + maxX) / 2, (minY + maxY) / 2]
    this.view.zoomByBbox({ minX: x - width, minY: y - height, maxX: x + width, maxY: y + height })
  }

  /** Checks the rows beside which one of the symbols stands, and answers how many. */
  checkKeyDimensions(symbols: readonly KeySymbol[]): number {
    const entities = this.entities.filter((entity) => !entity.isDestroyed() && entity.display)
    const { radio } = this
    const found = symbols.flatMap((symbol) => {
      if (symbol.type === 'nonBlock') return this.items.filter((item) => isFramed(item, this.search))
      const reach = (symbol.type === 'text' ? TEXT_REACH : BLOCK_REACH) * radio
      return itemsBeside(findKeyEntities(this.drawing, entities, symbol), this.items, reach)
    })
    const ids = new Set(found.map(({ showText }) => showText.id))
    this.drawing.selectSet.reset()
    this.check(ids)
    return ids.size
  }

  // ----- what is shown -----

  /** Marks the dimensions over which somebody typed another size. */
  checkSize(): number {
    const wrong = this.dimensions.flatMap(({ content, dimension, allShowText }) =>
      dimension && allShowText && isSuspicious(dimension, allShowText) ? [content] : [],
    )
    this.colored = [...new Set([...this.colored, ...wrong])]
    if (wrong.length) this.view.onSetModelRenderColor(this.colored, SUSPICIOUS)
    return wrong.length
  }

  /** Keeps the checked rows and hides the other entities, in this window only. */
  keepChecked(): void {
    const rest = this.items.filter(({ showText }) => this.checked.has(showText.id))
    const kept = new Set(rest.map(({ content }) => content))
    const gone = [...new Set(this.items.map(({ content }) => content))].filter((entity) => !kept.has(entity))
    this.known = rest
    for (const entity of gone) entity.setCustomDisplay(false)
    this.hidden.push(...gone)
    this.view.onUpdateEntity(gone)
    this.renew()
  }
  private showAll(): void {
    const hidden = this.hidden.filter((entity) => !entity.isDestroyed())
    for (const entity of hidden) entity.setCustomDisplay(null)
    this.hidden = []
    if (hidden.length) this.view.onUpdateEntity(hidden)
  }

  // ----- numbers -----

  private get textHeight(): number {
    return balloonHeight(this.dimensions.map(({ geo }) => geo?.getFontSize() ?? 0))
  }
  /** Of the drawing's lengths to those on paper. */
  get radio(): number {
    return this.textHeight / PAPER_HEIGHT
  }

  /** For sizes that have none themselves. */
  setTolerances(rows: readonly ToleranceRow[]): void {
    this.tolerances = rows
    this.renew()
  }

  setUnit(unit: SizeUnit): void {
    this.unit = unit
    this.renew()
  }

  setStart(start: number): void {
    this.start = start
    this.balloons = undefined
    this.renew()
  }
  setSortKey(key: SortKey): void {
    this.sortKey = key
    this.balloons = undefined
    this.sort()
    this.renew()
  }

  private sort(): void {
    const placeOf = ({ geo }: ExtractItem) => geo?.getTextCenter() ?? { x: 0, y: 0 }
    const sizeOf = ({ showText }: ExtractItem) => Number.parseFloat(showText.measurement) || 0
    const keyed = this.dimensions.map((item) => ({ item, place: placeOf(item), size: sizeOf(item) }))
    keyed.sort((a, b) => (this.sortKey === 'num' ? a.size - b.size : a.place.x - b.place.x || b.place.y - a.place.y))
    this.known = [...keyed.map(({ item }) => item), ...this.items.filter((item) => !item.dimension)]
  }

  /** What is drawn while a block is edited in place belongs to the block. */
  private isRefusedInBlock(): boolean {
    if (!this.drawing.editingBlockRef) return false
    tell('noun.editblock.notAllowCommand', { cmd: formatMessage('cmd.dimensionExtract') }, 'warning')
    return true
  }

  /** Puts the rows in order and a balloon beside each, or beside the checked ones, in place of those that are there. */
  async number(which: 'all' | 'selected'): Promise<void> {
    if (this.isRefusedInBlock()) return
    this.sort()
    this.renew()
    const wanted = which === 'all' ? this.rows : this.rows.filter(({ id }) => this.checked.has(id))
    const numbers = numbersOf(wanted, this.start)
    this.balloons = numbers
    this.renew()
    const { drawing } = this
    const height = this.textHeight
    const radius = height * RADIUS
    // A frame shares the balloon of its dimension.
    const places = new Map<number, ExtractItem>()
    const itemOf = new Map(this.items.map((item) => [item.showText.id, item]))
    for (const [id, number] of numbers) if (!places.has(number)) places.set(number, itemOf.get(id) as ExtractItem)
    const numbered = new Set(places.values())
    const texts = this.entities.filter((e) => isText(e) && !isBalloon(e) && !e.isDestroyed() && e.display)
    const others = [
      ...this.items.flatMap((item) => [...(numbered.has(item) ? [] : [cornersOfItem(item)]), ...linesOf(item)]),
      ...texts.map((text) => bboxToPoints(text.bbox())),
    ]
    const centres = placeBalloons([...places.values()].map(cornersOfItem), others, radius)
    const former = this.entities.filter((entity) => isBalloon(entity) && !entity.isDestroyed())
    await commitChanges(this, 'dimensionExtract', former, (transaction) => {
      for (const entity of former) transaction.destroyEntity(entity)
      const common = { ...newEntityAttrs(drawing), customedProps: { isSeqNum: true } }
      const add = (typeName: string, attrs: object) =>
        transaction
          .newEntity(typeName, { ...common, ...attrs })
          // While a sheet is open, the dimensions may still be those of the model.
          .setParentId((this.sheet?.selId ?? drawing.id) as string, true)
      for (const [i, number] of [...places.keys()].entries()) {
        const { x, y } = centres[i]
        add(ObjectNameEnum.Circle, { cx: x, cy: y, radius })
        add(ObjectNameEnum.MultiText, this.numberText(number, { x, y }, height, radius))
      }
    })
  }

  /** Long numbers are written smaller, so that they fit into their circle. */
  private numberText(number: number, position: Point, height: number, radius: number) {
    const { drawing } = this
    const attrs = {
      delta: deltaOf(String(number)),
      position,
      fontSize: height,
      alignment: 'middle',
      verticalMode: VerticalMode.middle,
      textStyleId: drawing.getCurrentTextStyleId() ?? '',
    }
    const { width } = drawing.createTempEntity<DbMultiText>(ObjectNameEnum.MultiText, attrs)
    return { ...attrs, fontSize: height * Math.min(1, (1.6 * radius) / (width || 1)) }
  }

  /** Takes the balloons out of the drawing. */
  async clearBalloons(): Promise<void> {
    if (this.isRefusedInBlock()) return
    this.balloons = undefined
    this.renew()
    const former = this.entities.filter((entity) => isBalloon(entity) && !entity.isDestroyed())
    if (!former.length) return
    await commitChanges(this, 'deleteSeqNum', former, (transaction) => {
      for (const entity of former) transaction.destroyEntity(entity)
    })
  }

  /** The numbers in circles that are in the drawing already, whoever put them there. */
  extractNumbers(): boolean {
    const reach = REACH * RADIUS * this.textHeight
    this.found = matchNumbers(
      new Map(this.items.map((item) => [item.showText.id, cornersOfItem(item)])),
      this.numbersInCircles(),
      reach,
    )
    this.showOriginNum = this.found.size > 0
    this.renew()
    return this.showOriginNum
  }

  private numbersInCircles(): NumberedText[] {
    const found: NumberedText[] = []
    for (const circle of this.entities) {
      if (circle.typeName !== ObjectNameEnum.Circle || circle.isDestroyed()) continue
      const { cx: x, cy: y, radius } = (circle as DbCircle).attrs
      for (const text of this.search(circle.bbox())) {
        if (!isText(text)) continue
        const number = contentOf(text)
        const { minX, minY, maxX, maxY } = text.bbox()
        const middle = { x: (minX + maxX) / 2, y: (minY + maxY) / 2 }
        if (/^\d{1,4}$/.test(number) && distance(middle, { x, y }) < radius / 2)
          found.push({ centre: { x, y }, number })
      }
    }
    return found
  }

  /** Only the rows at which part numbers of the drawing stand, in their order; nothing without such numbers. */
  orderByParts(): boolean {
    const parts = this.entities.filter((e) => !e.isDestroyed()).filter(isDbMechanicalSequence)
    if (!parts.length) return false
    parts.sort((a, b) => a.firstNumber - b.firstNumber)
    const items = new Map(this.items.map((item) => [item.content, item]))
    const select = this.view.getSelectUtil()
    const ordered = new Set<ExtractItem>()
    for (const part of parts) {
      const near = select.getEntitiesInRect(genRect(part.attrs.position, this.radio), {
        mode: 'intersect',
        builtinSelect: true,
        filterFunc: isDbMechanicalSequence,
      })
      const item = near.map((entity) => items.get(entity)).find(Boolean)
      if (item) ordered.add(item)
    }
    this.known = [...ordered]
    this.balloons = undefined
    this.renew()
    return true
  }
}
