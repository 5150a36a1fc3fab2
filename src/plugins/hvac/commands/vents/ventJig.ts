/*
 * Lets the user place single vents or rows, with each place given directly or measured from a
 * reference point, a line or a corner. Four fields carry the state: first is the start of a begun
 * row, and measuring, from and way tell how far a measurement has come. The stage goes back to 0
 * after each answer, so these fields, not the stage number, decide what the next click means. The
 * place itself comes from aimed, which the preview, the check and the final step share. Submitted
 * vents carry preview texts only.
 */
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { _VCH_DIM, previewTextStyle } from '#database/styles/textStyles.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, cross, distance, leftNormal, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { entitiesHere, spaceHere } from '#plugins/shared/lines/beside.ts'
import { boxAbout } from '#plugins/shared/lines/nearbyDevices.ts'
import { placeAt, placesByCount } from '#plugins/shared/placing/arranging.ts'
import { HeldJig } from '#plugins/shared/placing/heldJig.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'
import { previewLayerId } from '#plugins/shared/settings/settingLayers.ts'
import { fetchSymbol } from '#plugins/shared/symbols/fetchSymbol.ts'
import { ventTexts } from '../../objects/vents/texts.ts'
import { getPipelineLayer, initAirDuctSetting } from '../../settings/ductSetting.ts'
import { ArrangementType, placedVentFields, type VentParams, ventRecord } from './ventParams.ts'

/**
 * Height of the texts before symbolRatio is applied; the placing command uses it too, so that
 * preview and stored texts match.
 */
export const LETTERS = 2.5
const ORIGIN: Point = { x: 0, y: 0 }
export type PlacedVent = Placed & ReturnType<typeof ventRecord> & { position: Point; rotate: number }

type Measuring = 'reference' | 'line' | 'corner'

/** One vent hangs on the pointer, or a row of them runs from one click to the next. */
export class VentJig extends HeldJig<VentParams> {
  readonly fields = placedVentFields
  protected override readonly panelKey = 'ventPanel'
  /** Where the row begins. */
  private first?: Point
  /** The next place is measured from a point, from one on a line, or along and across from a corner. */
  private measuring?: Measuring
  /**
   * Moves along during a corner measurement: first the corner, then the point reached along the
   * first side.
   */
  private from?: Point
  /** In which direction it has been measured from a corner already. */
  private way?: Point

  private get isRow(): boolean {
    return this.params.arrangement === ArrangementType.alongLine
  }
  protected previewLayer(): string | undefined {
    const { system, parent } = this.params
    // The name is passed on as layerName, the form in which previewLayerId takes a layer.
    const { name: layerName, ...look } = getPipelineLayer(system, parent, this.drawing)
    return previewLayerId({ layerName, ...look }, this.drawing)
  }

  // ----- what is shown -----

  override onPrepare(): void {
    // Not waited for; the jig starts at once.
    void initAirDuctSetting(this.drawing)
    super.onPrepare()
    this.fetch()
  }
  protected override onParamsChanged(changes: Partial<VentParams>): void {
    // A begun row makes no sense for single vents, so its start is forgotten when the arrangement
    // changes.
    if (!this.isRow) this.first = undefined
    super.onParamsChanged(changes)
    if (changes.symbolId) this.fetch()
    if (this.isRunning) this.update()
  }
  private fetch(): void {
    // Refreshes when the symbol has arrived, unless the jig has stopped by then. Until that moment
    // sample gives nothing.
    fetchSymbol(this.drawing, this.params.symbolId, () => this.isRunning && super.onParamsChanged({}))
  }

  protected sample(): Placed | undefined {
    const { params, drawing } = this
    if (!params.symbolId || !drawing.getSymbol(params.symbolId)) return undefined
    const { currentRotate: layout } = this.view.coordinate
    const { customedProps, ...record } = ventRecord(params)
    const vent = {
      ...record,
      rotate: params.angle + layout,
      customedProps: { ...customedProps, ...(layout && { layout }) },
    }
    // How far its texts stand from it depends on the space.
    const parent_id = spaceHere(drawing)
    // The vent on the pointer has no place of its own yet, so its texts are laid out about the
    // origin.
    return { ...vent, parent_id, nestedEntities: this.textsAt({ ...vent, position: ORIGIN }) }
  }
  /** As they are shown until the vents are stored. */
  private textsAt(vent: PlacedVent) {
    const { drawing } = this
    const fontSize = LETTERS * symbolRatio(this)
    const look = { layerId: this.previewLayer(), color: 'ByLayer', lineType: 'ByLayer' }
    const letters = { ...look, fontSize, textStyleId: previewTextStyle(drawing, _VCH_DIM) }
    return ventTexts(drawing, vent.customedProps, vent, letters)
  }
  /**
   * In a row the vents are shown between the clicks, so none hangs on the pointer.
   */
  protected override hold(): void {
    if (this.isRow) this.drop()
    else super.hold()
  }
  private rowTo(end: Point): PlacedVent[] {
    const { first, params } = this
    const vent = this.sample()
    // Two equal points give no direction to run in. The empty list also makes canMoveToNextStage
    // refuse the click.
    if (!first || !vent || samePoint(first, end)) return []
    const way = new GeoLine(first, end)
    return placesByCount(distance(first, end), params.ventsQuantity, 0.5).map(
      (at) => ({ ...vent, position: placeAt(way, at).point }) as PlacedVent,
    )
  }
  private showRow(row: readonly PlacedVent[]): void {
    const { drawing, params } = this
    const layerId = this.previewLayer()
    const look = { layerId, color: 'ByLayer', lineType: 'ByLayer', parent_id: drawing.id }
    this.setPreviewEntities(
      'row',
      row.map((vent) => ({ ...look, ...vent, nestedEntities: this.textsAt(vent) })),
    )
    // A radius of 3 becomes a circle of 3000 in the drawing. With the option off an empty list
    // clears the circles.
    const radius = params.rehearsalRadius * 1000
    const circles = params.isRehearsalRadius ? row : []
    this.setPreviewEntities(
      'reach',
      circles.map(({ position: { x: cx, y: cy } }) => ({
        ...{ typeName: ObjectNameEnum.Circle, cx, cy, radius, color: DEFAULT_COLOR.grey, lineType: 'DASHED' },
      })),
    )
  }

  /** From a corner the place isn't below the pointer. */
  private showGuide(to?: Point): void {
    const { from } = this
    const line = { typeName: ObjectNameEnum.Line, color: DEFAULT_COLOR.grey, lineType: 'DASHED' }
    this.setPreviewEntities('guide', from && to ? [{ ...line, x1: from.x, y1: from.y, x2: to.x, y2: to.y }] : [])
  }

  // ----- keys -----

  protected override get turningKeywords(): Keyword[] {
    // Inherited keys by their letter, so that they can be picked and renamed; a letter that isn't
    // there yields no key.
    const known = new Map(super.turningKeywords.map((key) => [key.abbreviation, key]))
    const renamed = (former: string, abbreviation: string): Keyword[] => {
      const key = known.get(former)
      return key ? [{ ...key, abbreviation }] : []
    }
    /** Whoever turns it by hand no longer measures. */
    const asking = (abbreviation: string): Keyword[] =>
      renamed(abbreviation, abbreviation).map(({ handle, ...key }) => ({
        ...key,
        handle: () => {
          // Comes before the inherited action, which then starts with no measurement open.
          this.measure()
          handle?.()
        },
      }))
    const from = (abbreviation: string, intlId: string, measuring: Measuring): Keyword => ({
      ...{ abbreviation, intlId, skipEnter: true },
      handle: () => {
        this.measure(measuring)
        // Starts the stage again so that the new prompt appears. A begun row keeps its first
        // point, so its end can be measured as well.
        this.resetStage(0)
      },
    })
    const measured = [from('E', 'hvac.vent.reference', 'reference'), from('D', 'hvac.vent.besideLine', 'line')]
    if (this.isRow) return [...measured, from('C', 'hvac.vent.fromCorner', 'corner')]
    // D now measures from a line, so the inherited D moves to S and the inherited S to F. Rows
    // have no turning keys but may measure from a corner.
    return [...asking('R'), ...asking('T'), ...measured, ...renamed('S', 'F'), ...renamed('D', 'S')]
  }
  /**
   * Starts a measurement, or ends it when called with nothing. The point and direction of an
   * earlier one are dropped either way.
   */
  private measure(measuring?: Measuring): void {
    this.measuring = measuring
    this.from = undefined
    this.way = undefined
  }
  /**
   * True between the click on the corner and the one that gives the first distance.
   */
  private get isAlong(): boolean {
    return this.measuring === 'corner' && this.from !== undefined && !this.way
  }
  /** The second distance from a corner is measured square to the first one. */
  private get aimed(): Point | undefined {
    const point = this.acquirePoint()?.point
    const { from, way, values } = this
    if (!point || !from || !way) return point
    // Signed distance of the pointer from the first side, positive to its left. With way (1, 0),
    // from (1000, 0) and the pointer at (1300, 400) it is 400, and the place is (1000, 400).
    const across = cross(way, sub(point, from))
    // A typed distance holds in full, and the pointer only chooses the side: 500 typed in that
    // direction gives (1000, 500), not 400. Exactly on the line, where the sign would be 0, the
    // left side is taken.
    const far = values.typed ? Math.sign(across || 1) * distance(from, point) : across
    return along(from, leftNormal(way), far)
  }

  /** The nearest place on a line within the pick box. */
  private onLine(point: Point): Point | undefined {
    // Half the pick box, used both to gather entities and to limit how far off a line may be.
    const reach = this.view.getSelectRect(point).width / 2
    const feet = entitiesHere(this.drawing, boxAbout(point, reach)).flatMap(({ typeName, display, attrs }) => {
      // Only visible Line entities count. With several in reach the nearest wins, with none the
      // result is undefined.
      if (typeName !== ObjectNameEnum.Line || !display) return []
      const line = new GeoLine({ x: attrs.x1, y: attrs.y1 }, { x: attrs.x2, y: attrs.y2 })
      const { snapPos, minDist } = line.getNearest(point)
      return minDist <= reach ? [{ snapPos, minDist }] : []
    })
    return feet.sort((a, b) => a.minDist - b.minDist)[0]?.snapPos
  }

  // ----- steps -----

  private get prompt(): string {
    // From the earliest state to the latest: the point to measure from, the two distances from a
    // corner, a plain distance, and then the place itself.
    if (this.measuring && !this.from) return `hvac.vent.pick.${this.measuring}`
    if (this.from && this.measuring === 'corner') return `hvac.vent.pick.${this.way ? 'across' : 'along'}`
    if (this.from) return 'hvac.vent.pick.distance'
    if (!this.isRow) return 'hvac.vent.pick.place'
    return this.first ? 'hvac.vent.pick.end' : 'hvac.vent.pick.start'
  }
  override onStartStage(stage: number): void {
    // Set before the inherited start, so that the prompt fits the state the last answer has left.
    this.placePrompt = this.prompt
    super.onStartStage(stage)
    // The rubber line starts at the measuring point, else at the start of the row. While a
    // measuring point is still being asked for there is none, even if a row has begun.
    const start = this.from ?? (this.measuring ? undefined : this.first)
    if (!start) return
    this.startPos = start
    this.setUserInputControls({ DrawAcquireInputLine: true, PressEnterToCancelJig: false })
  }
  override onUpdate(stage: number): void {
    super.onUpdate(stage)
    // While the pointer picks a reference or the first distance, it isn't where a vent will stand,
    // so no row is drawn to it.
    const isPlace = !(this.measuring && !this.from) && !this.isAlong
    const point = isPlace ? this.aimed : undefined
    this.showRow(this.first && point ? this.rowTo(point) : [])
    this.showGuide(this.way && point)
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    const point = this.aimed
    const isGiven = Boolean(point && (source === 'click' || this.values.typed))
    // The same point again would leave the first side without a direction.
    if (this.isAlong) return isGiven && !samePoint(point as Point, this.from as Point)
    if (this.measuring && !this.from) {
      // Any given point will do as reference or corner, but a line has to lie within the pick box.
      const isFound = isGiven && (this.measuring !== 'line' || Boolean(this.onLine(point as Point)))
      if (isGiven && !isFound) this.setHint(this.text('hvac.vent.noLine'))
      return isFound
    }
    if (!this.isRow) return super.canMoveToNextStage(stage, source)
    // The first point of a row is free. The second needs a row that isn't empty, so it must differ
    // from the first and the symbol must be loaded.
    return isGiven && (!this.first || this.rowTo(point as Point).length > 0)
  }
  override onStopStage(stage: number): void {
    // Taken before anything is reset, since it depends on from and way.
    const point = this.aimed as Point
    if ((this.measuring && !this.from) || this.isAlong) {
      // The direction has to be worked out before from is replaced. From a corner at (0, 0), a
      // click at (1000, 0) gives way (1, 0) and moves from to (1000, 0). On the very first pick
      // from is unset, and so is way.
      this.way = this.from && unit(sub(point, this.from))
      this.from = this.measuring === 'line' ? this.onLine(point) : point
      this.resetStage(0)
      return
    }
    // The place is known now, so the measurement ends before the next one is asked for.
    this.measure()
    this.showGuide()
    if (!this.isRow) {
      super.onStopStage(stage)
      return
    }
    // rowTo reads first, so the row is built before the next line clears it. The commit isn't
    // waited for, and a new row can begin at once.
    if (this.first) void this.submit(this.rowTo(point))
    this.first = this.first ? undefined : point
    this.showRow([])
    this.resetStage(0)
  }

  /** One step back: the point from which is measured, then the begun row. */
  override onEsc(): void {
    if (!this.goBack()) super.onEsc()
  }
  override onEnterEmpty(source?: StepSource): void {
    if (!this.goBack()) super.onEnterEmpty(source)
  }
  /**
   * Tells whether there was something to take back; if not, the inherited handling takes over. An
   * open measurement goes first and leaves a begun row alone, so a second call is needed to drop
   * the row.
   */
  private goBack(): boolean {
    if (!this.measuring && !this.first) return false
    if (!this.measuring) this.first = undefined
    this.measure()
    this.showGuide()
    this.showRow([])
    this.resetStage(0)
    return true
  }
}
