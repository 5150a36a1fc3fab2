/*
 * Lets the user select entities, checks them from a panel, and places a text with a line for
 * whatever fails. The jig owns the `CheckRun` and is also its port: the panel gets the run, and
 * the run calls back for the entities, the request and the drawing. The boxes of placed findings
 * live as long as the jig, so a later check keeps clear of earlier findings.
 */
import { BaseDlgJig } from '#commands/framework/panels/panelJigs.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { _VCH_DIM, previewTextStyle } from '#database/styles/textStyles.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { LayerTranslateKeyEnum } from '../../shared/layers.ts'
import { ArchCmd, type Placed, type StyleOf } from '../shared/archCmd.ts'
import { type CheckPort, CheckRun } from './checkRun.ts'
import { buildFinding } from './findings.ts'
import { type AreaResult, identifyArea } from './rules.ts'
import { aiCheckRule } from './service.ts'

/** On paper. */
const TEXT_HEIGHT = 3.5

/** Selects an area while its panel checks it against the building code. */
export class ArchCheckJig extends BaseDlgJig<Placed[]> implements CheckPort {
  private readonly check = new CheckRun(this)
  /** Where findings stand already. */
  private readonly taken: Bbox[] = []

  override onPrepare(): void {
    const inputs = { run: this.check, selectArea: () => this.selectArea() }
    this.showDlg('AI_CHECK_PANEL', inputs, (type) => {
      // A 'change' message leaves the jig alone; any other one cancels it, unless it has ended
      // already.
      if (type !== 'change' && this.isRunning) this.cancel()
    })
  }

  // ----- the area -----

  override onStartStage(): void {
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('arch.check.select'))
    const { selectSet, activeEntities } = this.drawing
    void this.acquireSelectionSet(selectSet.data, activeEntities, { hideSelectedGripPoints: true })
    this.check.update({ selectLength: selectSet.getSelectNum() })
  }
  override onSelectionChanged(count: number): void {
    super.onSelectionChanged(count)
    this.check.update({ selectLength: count })
  }
  /**
   * Picking entities doesn't end the stage. Enter does, and `onStopStage` then goes back to stage
   * 0 rather than on.
   */
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return source === 'enter'
  }
  /** Enter shows what would be checked. */
  override onStopStage(): void {
    this.check.identify()
    this.resetStage(0)
  }
  private selectArea(): void {
    this.clearSelect()
    this.resetStage(0)
  }

  getArea() {
    return [this.drawing.selectSet.data]
  }
  /**
   * There is one list of entities and so one result, numbered 1; `CheckRun.identify` reads just
   * the first.
   */
  identifyObject(): AreaResult[] {
    return this.getArea().map((entities, i) => identifyArea(this.drawing, entities, i + 1))
  }
  clearSelect(): void {
    this.drawing.selectSet.reset()
    this.check.update({ selectLength: 0 })
  }

  // ----- the check -----

  checkRules(message: string, signal: AbortSignal) {
    return aiCheckRule(message, signal)
  }
  createDrawLine(text: string, point: Point, previous?: Bbox): Bbox {
    const { drawing, editor, view, taken } = this
    // At a global scale of 100 the letters are 3.5 * 100 = 350 high, from which `buildFinding`
    // derives a width of 30 * 350 = 10500 and a gap of 3 * 350 = 1050.
    const look = {
      fontSize: TEXT_HEIGHT * editor.systemSetting.globalScale,
      rotate: view.coordinate.currentRotate,
      textStyleId: previewTextStyle(drawing, _VCH_DIM),
    }
    const { records, box } = buildFinding(drawing, text, point, look, previous ? [...taken, previous] : taken)
    // Noted before `submit`, which isn't awaited: the next finding avoids this box even if a
    // search of the drawing doesn't find the text yet.
    taken.push(box)
    void this.submit(records)
    return box
  }

  override cleanup(): void {
    // Aborts the request under way, after which `check` returns without marking its answer or
    // telling of an error.
    this.check.stop()
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}

/** Each finding is a step of its own. */
export default class ArchCheckCmd extends ArchCmd<Placed[]> {
  protected readonly label = 'ArchCheckCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.LEAD_DIMENSION
  protected override readonly textStyle = _VCH_DIM

  override initJig(attrs: this['attrs']) {
    return new ArchCheckJig(attrs)
  }
  protected override withStyle(attrs: ObjectAttrs, style: StyleOf): ObjectAttrs {
    // The line of a finding has no `textStyleId` and keeps its attributes as they are.
    return 'textStyleId' in attrs ? super.withStyle(attrs, style) : attrs
  }
  override onEnd(finding?: Placed[]): Promise<unknown> | undefined {
    return finding && this.place(finding)
  }
}
