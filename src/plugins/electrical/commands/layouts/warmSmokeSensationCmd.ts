/*
 * Lays out detectors, either automatically over a rectangle or by hand: singly, in rows or on
 * arcs. The jig declares the fields, keeps dependent values in step when they change, and collects
 * points stage by stage. Its mode, derived from two fields, decides how many points are needed,
 * what the prompts say and which branch of arrange runs. That method returns the devices together
 * with wires, given as lists of indexes into those devices. The command itself only supplies the
 * jig.
 */
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { toDegree, toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, rotateVector } from '#geometry/base/vec.ts'
import { turnedRectangle } from '#plugins/shared/placing/arranging.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import type { DeviceValues } from '../../objects/devices/deviceRecord.ts'
import { DetectorKind, kindShownBy, usualRadius } from '../../objects/devices/sensation.ts'
import { ElecObjectNameEnum } from '../../names.ts'
import { ArrangeCmd, ArrangeJig, type Arrangement } from '../devices/arrangeJig.ts'
import { type SymbolParams, wireFields, type WireParams } from '../devices/deviceFields.ts'
import { arcOutline } from '../devices/onArc.ts'
import { outlineOf, Rectangle, type RectParams, rectFields, rectPrompt } from '../devices/inRectangle.ts'
import { type DetectorParams, followRadius, guarding, locations } from './detectorRules.ts'
import { inSector, type SectorParams } from './sector.ts'

/** What is laid out by hand: one after the other, in rows, or on arcs. */
const LayoutMode = { free: 'free', rect: 'rect', sector: 'sector' } as const

/**
 * Units are mixed: radius and greatest spacing are in metres, offsets and the space between arcs
 * in millimetres.
 */
interface Params extends SymbolParams, WireParams, DetectorParams, RectParams, SectorParams {
  isAuto: boolean
  layoutModes: keyof typeof LayoutMode
  /** From the pointer to the detector. */
  offestX: number
  offestY: number
  autoConnectionWire: boolean
  preview: boolean
}

const name = (field: string) => `archElectrical.warmSmokeSensation.${field}`
/**
 * layoutModes keeps its value while isAuto is on, so both have to be asked before a field of a
 * manual mode is shown.
 */
const isMode =
  (mode: keyof typeof LayoutMode) =>
  ({ isAuto, layoutModes }: Params) =>
    !isAuto && layoutModes === mode
const metres = { kind: 'number', min: 0, unit: 'm', step: 0.1 }
const isAutomatic = ({ isAuto }: Params) => isAuto

class WarmSmokeSensationJig extends ArrangeJig<Params> {
  readonly fields: readonly ParamField<Params>[] = [
    {
      ...{ field: 'symbolId', message: 'archElectrical.device.symbol', kind: 'symbol', default: '' },
      library: { major: 'electric', folder: '消防' },
    },
    {
      ...{ field: 'modelType', message: name('modelType'), kind: 'select', default: DetectorKind.smoke },
      options: Object.values(DetectorKind).map((value) => ({ value, message: name(`kind.${value}`) })),
      // A choice made here would be overruled in onParamsChanged as long as the picture tells the
      // kind, so the field is hidden then.
      when: () => this.shownKind === undefined,
    },
    { field: 'sensationR', message: name('sensationR'), default: usualRadius(DetectorKind.smoke), ...metres },
    { field: 'preview', message: name('preview'), kind: 'switch', default: true },
    { field: 'isAuto', message: name('isAuto'), kind: 'switch', default: true },
    {
      ...{ field: 'correctionFactor', message: name('location'), kind: 'select', default: 1, when: isAutomatic },
      options: locations.map(([value, place]) => ({ value, message: name(place) })),
    },
    { field: 'maxSpace', message: name('maxSpace'), default: 8.2, ...metres, when: isAutomatic },
    {
      ...{ field: 'protectArea', message: name('protectArea'), kind: 'number', default: 60, min: 0, unit: 'm²' },
      when: isAutomatic,
    },
    {
      ...{ field: 'layoutModes', message: name('layoutModes'), kind: 'select', default: LayoutMode.free },
      options: Object.values(LayoutMode).map((value) => ({ value, message: name(value) })),
      when: ({ isAuto }) => !isAuto,
    },
    ...(['offestX', 'offestY'] as const).map((field) => ({
      ...{ field, message: name(field), kind: 'number', default: 0, unit: 'mm', when: isMode('free') },
    })),
    ...rectFields<Params>(isMode('rect')),
    ...(
      [
        ['sectorRows', 2, ''],
        ['sectorSpace', 3000, 'mm'],
        ['sectorCount', 4, ''],
      ] as const
    ).map(([field, initial, unit]) => ({
      ...{
        field,
        message: field === 'sectorRows' ? 'word.rows' : name(field),
        kind: 'number',
        default: initial,
        min: 0,
        when: isMode('sector'),
      },
      ...(unit && { unit }),
    })),
    {
      ...{ field: 'autoConnectionWire', message: 'archElectrical.device.connect', kind: 'switch', default: true },
      // In a rectangle this switch has no say: arrange passes on the rectangle's own result
      // without reading it, and the wire fields below show regardless of it.
      when: (params) => !isMode('rect')(params),
    },
    ...wireFields<Params>((params) => isMode('rect')(params) || params.autoConnectionWire, ['wiringPosition']),
  ]
  protected override readonly wireCategory = '消防报警'
  /** The offset that is being typed. */
  private asking?: 'offestX' | 'offestY'
  /** What area and spacing were worked out for. */
  private known?: Pick<Params, 'modelType' | 'sensationR'>

  private get mode(): 'auto' | keyof typeof LayoutMode {
    // isAuto takes precedence, whatever layoutModes still holds from before.
    return this.params.isAuto ? 'auto' : this.params.layoutModes
  }
  private get angle(): number {
    // In degrees, so callers convert it for vector work. The row angle counts in a rectangle only;
    // otherwise a value left over from there would turn the other layouts too.
    return (this.mode === 'rect' ? this.params.rowAngle : 0) + this.view.coordinate.currentRotate
  }

  // ----- values that follow others -----

  /** What the picture says of it. */
  private get shownKind(): DetectorKind | undefined {
    return kindShownBy(this.drawing, this.params.symbolId)
  }
  /** The picture sets the kind, that the radius, and both the area and the spacing. */
  protected override onParamsChanged(changes: Partial<Params>): void {
    // On the first call nothing is known yet, so the current values stand in for it and only a
    // picture of another kind leads to a change.
    const { params, known = params } = this
    const { shownKind: modelType = params.modelType } = this
    // A typed radius stays while the kind is the same; another kind brings back its usual radius.
    const sensationR = modelType === known.modelType ? params.sensationR : usualRadius(modelType)
    // Stored before changeParams below, so that a call coming back from there finds nothing new
    // and ends in the branch for equal values.
    this.known = { modelType, sensationR }
    // Spacing and area typed by hand survive here, since they are worked out again only after a
    // change of kind or radius.
    if (modelType === known.modelType && sensationR === known.sensationR) {
      super.onParamsChanged(changes)
      return
    }
    // followRadius writes into what it gets, so it works on a copy and the results go through
    // changeParams.
    const next = { ...params, modelType, sensationR }
    followRadius(next)
    const { maxSpace, protectArea } = next
    this.changeParams({ modelType, sensationR, maxSpace, protectArea })
  }
  /** What was begun in another way of laying out is dropped. */
  private shownMode?: string
  override update(source?: StepSource): void {
    // Points clicked for one mode mean something else in the next, such as a corner instead of the
    // start of an arc. The new mode is noted before the reset, so the next update doesn't count as
    // another change.
    if (this.isRunning && this.shownMode !== undefined && this.shownMode !== this.mode) {
      this.shownMode = this.mode
      this.asking = undefined
      this.points = []
      this.resetStage(0)
      return
    }
    this.shownMode = this.mode
    super.update(source)
  }

  // ----- steps -----

  protected get enough(): number {
    // An arc takes start, end and a point between. A rectangle takes two corners, and a third
    // point only if it asks for one, which can't be known before both corners are there.
    const { mode, points } = this
    if (mode === 'free') return 1
    if (mode === 'sector') return 3
    return mode === 'rect' && points.length > 1 && this.rectangle(points).asksForJumper ? 3 : 2
  }
  protected promptFor(count: number): string {
    const { mode, params } = this
    if (mode === 'free') return this.asking ? name(this.asking) : 'noun.device.devicePos'
    if (mode === 'sector') return ['noun.device.startPos', 'noun.device.endPos', 'noun.device.posInArc'][count]
    // An automatic layout ends with the second corner, so its prompt never goes beyond that of
    // index 1.
    return mode === 'rect' ? rectPrompt(count, params) : rectPrompt(Math.min(count, 1), params)
  }

  override onStartStage(): void {
    super.onStartStage()
    // Only single placing has the offset keywords. While an offset is being typed the stage serves
    // the number, and the keywords aren't offered.
    if (this.mode !== 'free') return
    const word = (field: 'offestX' | 'offestY', abbreviation: string): Keyword => ({
      ...{ abbreviation, intlId: name(field), skipEnter: true },
      handle: () => this.ask(field),
    })
    if (this.asking) this.setUserInputControls({ DrawAcquireInputLine: false, HideDynamicInputInfo: true })
    else this.setMessage(this.text(this.promptFor(0)), [word('offestX', 'X'), word('offestY', 'Y')])
  }
  private ask(field?: 'offestX' | 'offestY'): void {
    // Set before the reset, so that the stage begins already knowing whether it asks for a number
    // or a point.
    this.asking = field
    this.resetStage(0)
  }
  override onUpdate(): void {
    if (this.asking) this.acquireNumber({ clearInput: false })
    else super.onUpdate()
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // A click alone can't end the typing of an offset. The comparison with undefined lets 0
    // through as a proper value.
    return this.asking ? this.values.typed?.number !== undefined : super.canMoveToNextStage(stage, source)
  }
  override onStopStage(): void {
    const { asking } = this
    if (!asking) {
      super.onStopStage()
      return
    }
    // Cleared before the parameters change, so whatever reacts to the change no longer takes the
    // stage for number input. The handling of the base class is left out, as no point was given.
    this.asking = undefined
    this.changeParams({ [asking]: this.values.typed?.number })
    this.resetStage(0)
  }

  // ----- what comes of it -----

  protected override device(position: Point, rotate: number): DeviceValues {
    // The fields name the kind modelType, the device keeps it as type.
    const { sensationR, modelType: type, preview } = this.params
    return {
      ...super.device(position, rotate),
      typeName: ElecObjectNameEnum.SENSATION,
      customedProps: { sensationR, type, preview },
    }
  }
  private rectangle(points: readonly Point[]): Rectangle {
    return new Rectangle(points, this.params, this.angle)
  }
  private corners([from, to]: readonly Point[]) {
    // Needs both corners; the rectangle between them follows the turned coordinate system rather
    // than the drawing's axes.
    return turnedRectangle(from, to, toRadian(this.angle))
  }

  protected arrange(points: readonly Point[]): Arrangement {
    const { mode, params, angle } = this
    const { offestX: x, offestY: y, autoConnectionWire: isWired } = params
    if (mode === 'free') {
      // The offset turns with the coordinate system: at 90 degrees an x of 100 moves the detector
      // by 100 along the drawing's y.
      const place = add(points[0], rotateVector({ x, y }, toRadian(angle)))
      return { devices: [this.device(place, angle)], lines: [], goesOn: isWired }
    }
    if (mode === 'rect') return this.rectangle(points).arrange((point, turn) => this.device(point, turn))
    if (mode === 'sector') {
      const { rows, pieceBetween } = inSector(points, params)
      const devices = rows.flat().map(({ point, turn }) => this.device(point, toDegree(turn)))
      // The count runs on across the rows to match the flattened devices: two rows of four give 0
      // to 3 and 4 to 7, each a wire of its own.
      let count = 0
      const lines = rows.map((row) => row.map(() => count++))
      return { devices, lines: isWired ? lines : [], pieceBetween }
    }
    // What remains is the automatic layout, where the wire relies on the grid listing its points
    // row by row.
    const grid = guarding(this.corners(points), params)
    const devices = grid.points.map((point) => this.device(point, angle))
    return { devices, lines: isWired ? [toAndFro(grid.rows, grid.columns)] : [] }
  }
  protected override outline(points: readonly Point[]): Placed[] {
    const { mode } = this
    if (mode === 'sector') return arcOutline(points)
    return mode === 'rect' ? this.rectangle(points).outline() : outlineOf(this.corners(points))
  }
}

/** One wire leads through all of them, each row the other way than the one before. */
const toAndFro = (rows: number, columns: number): number[] =>
  Array.from({ length: rows * columns }, (_, i) => {
    // Odd rows are mirrored: with 3 columns, index 3 becomes 3 * 3 - 1 - 3 = 5, so two rows run 0,
    // 1, 2, 5, 4, 3. Without columns the list is empty and nothing is divided.
    const row = Math.floor(i / columns)
    return row % 2 ? (2 * row + 1) * columns - 1 - i : i
  })

export default class WarmSmokeSensationCmd extends ArrangeCmd {
  protected readonly label = 'WarmSmokeSensationCmd'

  override initJig(attrs: this['attrs']) {
    return new WarmSmokeSensationJig(attrs)
  }
}
