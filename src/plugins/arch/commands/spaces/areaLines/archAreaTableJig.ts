/*
 * Joins the area table panel to picking in the drawing. Requests from the panel arrive in
 * `answer`, which either submits a change at once or switches `mode` and restarts stage 0; the
 * stage methods then act according to that mode. Rooms, outer walls and tables end in a submit and
 * a return to the panel, while the jig itself goes on running. After a commit the panel is told
 * the group's new state. Formulas saved in the panel wait here until something else is stored or
 * the panel is confirmed.
 */
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { BaseDlgJig, type DlgHandle } from '#commands/framework/panels/panelJigs.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import type { EdgeRecord } from '#geometry/region/record.ts'
import type { AreaLine, DbArchAreaLineGroup } from '../../../objects/spaces/areaLine/areaLineGroup.ts'
import { type FormulaTab, nextAreaLineName } from '../../../objects/spaces/areaLine/formulas.ts'
import type { SpaceBorder } from '../../../objects/spaces/border.ts'
import { Territory } from '../../../objects/spaces/loops.ts'
import { outlineOfWalls } from '../../../objects/spaces/outline.ts'
import { isWall } from '../../../objects/wall/wallProps.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { isOnSheet, SpaceFinder } from '../spaceFinder.ts'
import type { BuiltTable } from './areaFormulas.ts'
import { areaLinesRound } from './areaOutlines.ts'
import type { AreaTableResult, Edited } from './archAreaTableCmd.ts'
import { tableOfCells } from './placedTable.ts'

/** What the panel asks for. */
export type AreaTableRequest =
  | { subType: 'identifyRoom' | 'identifyOutsideWall' }
  | { subType: 'saveFormulas'; customFormulas: FormulaTab[] }
  | { subType: 'removeLine'; name: string }
  | ({ subType: 'buildTable' } & BuiltTable)

/** What the panel is told whenever the group has changed, or picking in the drawing is over. */
export interface AreaLinesShown {
  areaLines: readonly AreaLine[]
  areas: ReadonlyMap<string, number>
  customFormulas: readonly FormulaTab[]
}

/**
 * The jig has a single stage, numbered 0, and this value says what that stage does. In `panel` the
 * drawing takes no picks.
 */
type Mode = 'panel' | 'identifyRoom' | 'width' | 'identifyOutsideWall' | 'table'

/** The panel says what is to be done, and the drawing is where areas, walls and the place of a table are picked. */
export class ArchAreaTableJig extends BaseDlgJig<AreaTableResult> {
  /**
   * The same object goes along with each result, so the group that the command creates for the
   * first line is seen here afterwards.
   */
  private readonly edited: Edited = {}
  private readonly finder = new SpaceFinder(this.drawing, true)
  private mode: Mode = 'panel'
  /** What goes on after a width was typed. */
  private picking: Mode = 'identifyRoom'
  /** By which area lines run outside the axes. */
  private offsetDis = 100
  /**
   * Areas picked so far, drawn as hatches. They become area lines on Enter.
   */
  private identifyRoomData: SpaceBorder[] = []
  private hovered?: SpaceBorder
  private table?: NonNullable<ReturnType<typeof tableOfCells>>
  /**
   * Formulas saved in the panel but not yet stored. Undefined means there is nothing to store.
   */
  private customFormulas?: FormulaTab[]
  private panel?: DlgHandle
  private unlisten?: () => void

  /**
   * The group is destroyed when its last line is removed, but the reference to it stays in
   * `edited`; hence the check at each access.
   */
  private get group(): DbArchAreaLineGroup | undefined {
    const { group } = this.edited
    return group?.isDestroyed() ? undefined : group
  }
  private get areaLines(): AreaLine[] {
    return this.group?.customedProps.areaLines ?? []
  }
  private get shown(): AreaLinesShown {
    const { group, areaLines } = this
    // Waiting formulas go before stored ones, or a refresh after some other commit would put the
    // old ones back into the panel.
    const customFormulas = this.customFormulas ?? group?.customedProps.customFormulas ?? []
    return { areaLines, areas: group?.getAreas() ?? new Map(), customFormulas }
  }

  // ----- the panel -----

  override onPrepare(): void {
    const { attrs, drawing } = this
    // The command may be started on an existing group, given as an entity or by its id. An object
    // of another type is ignored, and the panel begins empty.
    const given = attrs.entity ?? drawing.getObject(attrs.entityId)
    if (given?.typeName === ArchObjectNameEnum.AreaLine) this.edited.group = given
    drawing.selectSet.reset()
    const title = 'cmd.archAreaTable'
    // `change` carries a request and leaves the panel open. Any other message ends the jig,
    // storing formulas that still wait.
    this.panel = this.showDlg('ARCH_AREA_TABLE', { title, shown: this.shown }, (type, data) => {
      if (type === 'change') this.answer(data)
      else if (this.isRunning) this.end(this.confirmed())
    })
    // Commits finish apart from the calls that start them, so the panel is refreshed from this
    // event and not after `submit`.
    this.unlisten = drawing.events.onCompleteCommit.addEventListener(() => this.isRunning && this.tellPanel())
    // Here the caller supplies a finished outline, which is stored as a new line straight away.
    // The listener is already in place, so the panel hears of that commit.
    if (attrs.superCmdCallBack) this.addLine(attrs.superCmdCallBack)
  }
  private tellPanel(): void {
    this.panel?.update?.({ shown: this.shown, isHidden: this.mode === 'table' })
  }

  private answer(request: AreaTableRequest): void {
    if (request.subType === 'saveFormulas') this.customFormulas = request.customFormulas
    else if (request.subType === 'removeLine') this.commit(this.areaLines.filter(({ name }) => name !== request.name))
    else if (request.subType === 'buildTable') {
      this.table = tableOfCells(request, this.drawing)
      if (!this.table) return
      // The mode has to change before the panel is told, since `isHidden` is derived from it. If
      // no table could be made, the panel stays as it is.
      this.begin('table')
      this.tellPanel()
    } else this.begin(request.subType)
  }

  /** They go along with whatever is stored next, once there is a group. */
  private takeFormulas(hasGroup = this.group !== undefined) {
    // Taking them empties the field, so they are stored once. Without a group they are left
    // waiting, because there is nothing to hold them yet.
    const { customFormulas } = this
    if (!customFormulas || !hasGroup) return undefined
    this.customFormulas = undefined
    return { customFormulas }
  }
  private commit(areaLines: AreaLine[]): void {
    // What counts is whether there will be a group after this commit. The first line creates one,
    // so formulas can go with it; removing the last line destroys it, so they stay here.
    void this.submit({ edited: this.edited, changes: { areaLines, ...this.takeFormulas(areaLines.length > 0) } })
  }
  private addLine(dataArray: PolylineItem[]): void {
    this.commit([...this.areaLines, { name: nextAreaLineName(this.areaLines), dataArray }])
  }
  /**
   * Undefined when no formulas wait or there is no group. The jig then ends without a result and
   * the command stores nothing.
   */
  override confirmed(): AreaTableResult | undefined {
    const changes = this.takeFormulas()
    return changes && { edited: this.edited, changes }
  }

  // ----- what is picked in the drawing -----

  private begin(mode: Mode): void {
    this.mode = mode
    this.resetStage(0)
  }
  /**
   * Drops everything picked and drawn, whether the work was stored or given up. The mode is set
   * before the panel is told, which brings it back after a table was placed.
   */
  private backToPanel(): void {
    this.identifyRoomData = []
    this.hovered = undefined
    this.table = undefined
    this.clearPreviews()
    this.drawing.selectSet.reset()
    this.begin('panel')
    this.tellPanel()
  }

  private get widthKeyword(): Keyword {
    const handle = () => {
      // Remembers which picking was interrupted, so that it resumes once the width is given. Areas
      // already picked are kept, as `begin` does not clear them.
      this.picking = this.mode
      this.begin('width')
    }
    return { intlId: 'arch.wall.outerWallWidth', abbreviation: 'W', skipEnter: true, handle }
  }

  override onStartStage(): void {
    const { mode, offsetDis } = this
    const isSelecting = mode === 'identifyOutsideWall'
    this.setCursor(isSelecting ? 'rect' : 'cross')
    // Snapping matters for the insertion point of a table; areas are found by a point anywhere
    // inside them.
    this.setIsUseSnapControls(mode === 'table')
    this.setUserInputControls({
      DrawAcquireInputLine: false,
      HideDynamicInputInfo: mode !== 'table',
      ReserveMessageOnly: mode === 'panel' || isSelecting,
    })
    if (mode === 'width') {
      this.setMessage(this.text('arch.areaTable.typeWidth'), [], offsetDis)
      return
    }
    const widths = this.text('arch.areaTable.width', { width: offsetDis })
    if (mode === 'identifyRoom')
      this.setMessage(`${this.text('arch.areaTable.selectWallRegion')} ${widths}`, [this.widthKeyword])
    else if (isSelecting) {
      this.setMessage(`${this.text('arch.areaTable.selectOuterWalls')} ${widths}`, [this.widthKeyword])
      // Lets nothing but walls into the selection, which starts out empty.
      void this.acquireSelectionSet([], undefined, { filterFunction: isWall, isReset: true })
    } else if (mode === 'table') this.setMessage(this.text('cmd.specify.A', { A: 'noun.point.insert' }))
    else this.setMessage(this.text('arch.areaTable.usePanel'))
  }

  override onUpdate(): void {
    const { mode } = this
    if (mode === 'width') this.acquireNumber({ clearInput: false })
    if (mode !== 'identifyRoom' && mode !== 'table') return
    const point = this.acquirePoint()?.point
    if (point && mode === 'table') this.showTable(point)
    else if (point) this.hover(isOnSheet(this.drawing) ? undefined : this.finder.at(point))
  }
  private showTable(position: Point): void {
    if (this.table) this.setPreviewEntity('table', this.tableAt(position))
  }
  private tableAt(position: Point) {
    return { ...this.table, typeName: ObjectNameEnum.Table, position, rotate: this.view.coordinate.currentRotate }
  }

  private hover(border: SpaceBorder | undefined): void {
    // Compared by identity, so the hatches are not built again while the finder answers with the
    // same area.
    if (border === this.hovered) return
    this.hovered = border
    this.showAreas()
  }
  private showAreas(): void {
    const { hovered, identifyRoomData } = this
    // A hovered area that is already picked is not drawn twice.
    const shown = hovered && !identifyRoomData.includes(hovered) ? [...identifyRoomData, hovered] : identifyRoomData
    const look = { patternName: '普通砖', patternAngle: 0, patternScale: this.editor.systemSetting.globalScale }
    const hatches = shown.map(({ loops }) => ({
      ...look,
      typeName: ObjectNameEnum.Hatch,
      pathGraphics: JSON.stringify(loops),
      color: '3',
    }))
    this.setPreviewEntities('areas', hatches)
  }

  /**
   * Walls and widths need Enter; a width also needs a typed number. Rooms and tables go on by a
   * click or by typed input.
   */
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    const { mode, values } = this
    if (mode === 'identifyOutsideWall') return source === 'enter'
    if (mode === 'width') return source === 'enter' && values.typed?.number !== undefined
    return mode !== 'panel' && (source === 'click' || values.typed !== undefined)
  }

  override onStopStage(): void {
    const { mode, values } = this
    if (mode === 'width') {
      const width = values.typed?.number ?? 0
      // A negative width is ignored and the former one stays. Zero is accepted.
      if (width >= 0) this.offsetDis = width
      this.begin(this.picking)
    } else if (mode === 'identifyRoom') {
      this.pick(this.acquirePoint()?.point)
      this.resetStage(0)
    } else if (mode === 'identifyOutsideWall') {
      // Enter without walls adds nothing and returns to the panel.
      const walls = this.drawing.selectSet.data.filter(isWall)
      if (walls.length) this.addRound(outlineOfWalls(walls).edges)
      this.backToPanel()
    } else if (mode === 'table') {
      const position = this.acquirePoint()?.point
      const table = position && this.tableAt(position)
      // Submitted before `backToPanel`, which clears `this.table`. Without a group the formulas go
      // on waiting, and the table is stored without being listed in one.
      void this.submit({ edited: this.edited, changes: this.takeFormulas() ?? {}, table })
      this.backToPanel()
    }
  }

  /** A second click into an area takes it out again. */
  private pick(point: Point | undefined): void {
    const { hovered, identifyRoomData } = this
    if (!point || !hovered) return
    // Takes out the picked areas that contain the point. With two picked and a click inside the
    // first, one is left; 1 < 2 means something was taken out, so the hovered area is not added. A
    // click elsewhere leaves both and adds a third.
    const others = identifyRoomData.filter(({ loops }) => !new Territory(loops).holds(point))
    this.identifyRoomData = others.length < identifyRoomData.length ? others : [...others, hovered]
    // Otherwise an area just taken out would still be drawn as hovered. The next move of the
    // pointer finds it again.
    this.hovered = undefined
    this.showAreas()
  }

  private addRound(edges: readonly EdgeRecord[]): void {
    const { areaLines, offsetDis } = this
    const added = areaLinesRound(edges, offsetDis, areaLines)
    // Existing lines are passed on in full, because `commit` replaces the whole list.
    if (added.length) this.commit([...areaLines, ...added])
  }

  /**
   * What Enter means without input depends on the mode: the panel is confirmed, a width stays as
   * it was, and picked rooms are turned into lines. While a table is being placed it does nothing.
   */
  override onEnterEmpty(source?: StepSource): void {
    const { mode, identifyRoomData } = this
    if (mode === 'panel') this.end(this.confirmed())
    else if (mode === 'width') this.begin(this.picking)
    else if (mode === 'identifyRoom') {
      // Takes the first loop of each area, its outer one, and leaves out the rest. The edges of
      // the picked areas go on as one list, not area by area.
      const edges = identifyRoomData.flatMap(({ loops: [outer] }) => outer)
      if (edges.length) this.addRound(edges)
      this.backToPanel()
    } else if (mode === 'identifyOutsideWall') super.onEnterEmpty(source)
  }
  override onEsc(): void {
    // The first Esc gives up the picking and the next one closes the command. Lines already
    // committed are not touched.
    if (this.mode === 'panel') this.cancel()
    else this.backToPanel()
  }

  override cleanup(): void {
    // The listener belongs to the drawing's events and would outlive the jig if it were not
    // removed.
    this.unlisten?.()
    this.finder.stop()
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}
