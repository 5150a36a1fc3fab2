import { CoordinateType } from '#editor/settings/defaults.ts'
import type { Point } from '#geometry/base/types.ts'
import { add } from '#geometry/base/vec.ts'
import type { EditorHost } from '#commands/framework/host.ts'
import { InputMode } from '#commands/framework/input/vocabulary.ts'
import { type ParsedInput, parseInput } from '#commands/input/parse.ts'

/** What a typed value is in the field where it stands. */
export enum InputType {
  angle = 0,
  length = 1,
  extendLength = 2,
  point = 3,
  text = 4,
  other = 5,
}

const typeOfNumber: Record<InputMode, InputType> = {
  ANGLE: InputType.angle,
  LENGTH: InputType.length,
  EXTEND_LENGTH: InputType.extendLength,
  INPUT: InputType.other,
}

/** What the command line and the input at the cursor have in common: they understand what is typed. */
export abstract class BaseInputView {
  inputMode: InputMode = InputMode.INPUT

  constructor(protected readonly editor: EditorHost) {}

  abstract getInputValue(clear?: boolean): string

  setInputMode(mode: InputMode): void {
    this.inputMode = mode
  }

  getInputObject(text: string, { isAngle = this.inputMode === InputMode.ANGLE, isValue = false } = {}): ParsedInput {
    return parseInput(text, this.editor.drawing.systemVariable, isAngle, isValue)
  }

  getInputType({ type }: ParsedInput): InputType {
    return type === 'number' ? typeOfNumber[this.inputMode] : InputType[type]
  }

  /** Typed points count from the last point while typing takes place at the cursor, unless the text says otherwise. */
  getPosition(base: Point | undefined, position: Point, inputCoordinate?: CoordinateType): Point {
    const { drawing, drawingView, systemSetting } = this.editor
    const project = drawing.project as { isModuleActived?(kind: string): boolean } | undefined
    const usual = systemSetting.dynamicInputSetting.isActive ? CoordinateType.RELATIVE : CoordinateType.ABSOLUTE
    const mode = inputCoordinate ?? (project?.isModuleActived?.('Architecture') ? systemSetting.getCoordinate() : usual)
    const { coordinate: system } = drawingView
    const isRelative = base && mode === CoordinateType.RELATIVE
    return system.applyToPoint(isRelative ? add(system.applyToPoint(base, 'UCS'), position) : position, 'WCS')
  }
}
