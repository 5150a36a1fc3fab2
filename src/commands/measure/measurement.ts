import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { readDevice } from '#common/page/device.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { VerticalMode } from '#database/entities/text/layoutTypes.ts'
import { directionAngle, toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import type { Keyword } from '../framework/input/vocabulary.ts'
import { commandOf } from '../framework/panels/panelJigs.ts'
import { pixelsInDrawing } from '../framework/pixels.ts'
import type { PreviewRecord } from '../framework/previews/previewSet.ts'
import type { BaseJig } from '../framework/stages/baseJig.ts'
import type { InfoRow } from './displayInfo.ts'
import { type MeasureKind, measureKinds } from './kinds.ts'

/** Pixels. */
const LABEL_SIZE = 15

/** What a measuring jig has found out, and what the user can do then. */
export class Measurement {
  /** A result is shown: the jig no longer follows the pointer, and Enter measures again. */
  isExternalUIActive = false

  constructor(
    private readonly jig: BaseJig,
    private readonly kind: MeasureKind,
  ) {}

  row(key: string, intlId: string, value: string | number): InfoRow {
    return { key, label: this.jig.text(intlId), value }
  }
  length(key: string, intlId: string, value: number): InfoRow {
    return this.row(key, intlId, this.jig.drawing.getLinearUnitStr(value))
  }

  /** Everything that is measured is told here: to the history, to the panel and beside the pointer. */
  report(rows: readonly InfoRow[], lines = rows.map(({ label, value }) => `${label}: ${value}`)): void {
    const { jig, kind } = this
    for (const line of lines) jig.addHistroy(line)
    if (rows.length)
      commandOf(jig)?.showExternalUI({ title: `cmd.measure.${kind}`, rows }, (_data, type) => {
        if (type !== 'apply' && jig.isRunning) jig.cancel()
      })
    if (this.isExternalUIActive) jig.setDynamicInputMessage([...lines, this.prompt].join('\n'), this.choices)
  }

  /** The result stands. What comes next is for the user to say. */
  showResult(rows: readonly InfoRow[], lines?: string[]): void {
    const { jig } = this
    this.isExternalUIActive = true
    jig.startPos = undefined
    jig.resetStageStatus()
    jig.setCursor('cross')
    jig.setUserInputControls({ ReserveMessageOnly: true, DrawAcquireInputLine: false })
    jig.setMessage(this.prompt, this.choices)
    this.report(rows, lines)
  }

  private get prompt(): string {
    const id = readDevice().isPad ? 'cmd.pressOKContinue' : 'cmd.inputAnOption.Options'
    return this.jig.text(id, { Options: '' }).trimEnd()
  }
  private get choices(): Keyword[] {
    const kinds = Object.keys(measureKinds) as MeasureKind[]
    return [
      ...kinds.map((kind) => ({
        intlId: `cmd.measure.${kind}`,
        abbreviation: measureKinds[kind],
        handle: () => this.again(kind),
      })),
      { intlId: 'cmd.exit', abbreviation: 'X', handle: () => this.jig.cancel() },
    ]
  }

  again(subType = this.kind): void {
    void this.jig.editor.triggerCmd('measure', { subType })
  }

  /** A text that is as large at every zoom. Beside a line it stands on it, and never upside down. */
  label(text: string, position: Point, line?: readonly [Point, Point]): PreviewRecord {
    const angle = line ? toDegree(directionAngle(...line)) : 0
    const isReversed = angle > 90 + 1e-6 && angle <= 270 + 1e-6
    return {
      typeName: ObjectNameEnum.MultiText,
      delta: deltaOf(text),
      position,
      alignment: 'middle',
      verticalMode: line ? VerticalMode.bottom : VerticalMode.middle,
      rotate: isReversed ? angle - 180 : angle,
      fontFamily: 'simsun',
      fontSize: pixelsInDrawing(this.jig.view, LABEL_SIZE),
      color: DEFAULT_COLOR.previewColor,
    }
  }
}
