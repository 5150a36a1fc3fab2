import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { MultiTextAttrs } from '#database/entities/multiText/multiText.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { DbBaseText } from '#database/entities/text/baseText.ts'
import { VerticalMode } from '#database/entities/text/layoutTypes.ts'
import { BaseChildStageJig } from '../../framework/stages/childStageJig.ts'
import { newEntityAttrs } from '../../framework/commitChanges.ts'
import type { BaseChildStage, StageClass } from '../../framework/stages/loopStage.ts'
import { commandOf } from '../../framework/panels/panelJigs.ts'
import type { StepSource } from '../../framework/input/vocabulary.ts'
import {
  CreateMultiTextChildStage,
  CreateMultiTextChildStageHeight,
  CreateMultiTextChildStageLineSpacing,
  CreateMultiTextChildStageRotate,
  CreateMultiTextChildStageWidth,
  EditingStage,
  TextAlignmentStage,
  type TextWay,
} from './createMultiTextStages.ts'
import { cleanupStatus, defaultTextHeight, recordText } from './editing.ts'

const stages: Readonly<Record<string, StageClass<CreateMultiTextJig>>> = {
  width: CreateMultiTextChildStageWidth,
  height: CreateMultiTextChildStageHeight,
  rotate: CreateMultiTextChildStageRotate,
  lineSpacing: CreateMultiTextChildStageLineSpacing,
  alignment: TextAlignmentStage,
  editing: EditingStage,
}

type TextData = Partial<MultiTextAttrs>

/** Takes the place of a new text, then what is written there. */
export class CreateMultiTextJig extends BaseChildStageJig<TextData> {
  readonly typeName: string = ObjectNameEnum.MultiText
  readonly isSimpleText: boolean = false
  /** What can be changed before the text has its place. */
  readonly ways: readonly TextWay[] = ['height', 'width', 'rotate', 'lineSpacing']
  override data: TextData = {}

  override onPrepare(): void {
    this.data = {}
    this.changeStage('')
  }

  override createChildStage(type: string): BaseChildStage {
    const Stage = Object.hasOwn(stages, type) ? stages[type] : CreateMultiTextChildStage
    return new Stage(this, this.view, this.intl, {
      onChangeStage: (next) => this.changeStage(next),
      onChangeStartPos: (point) => {
        this.startPos = point
        this.data.position = { ...point }
      },
      onOpenEditor: () => this.openEditor(),
    })
  }

  /** The text as it would be stored now. It grows downwards from its place. */
  get textRecord(): TextData {
    return {
      ...newEntityAttrs(this.drawing),
      layerId: this.drawing.fallbackLayer()?.selId,
      textStyleId: this.drawing.currentTextStyle?.selId,
      fontSize: defaultTextHeight(this.drawing),
      alignment: 'start',
      verticalMode: VerticalMode.top,
      ...this.data,
      rotate: (this.data.rotate ?? 0) + this.view.coordinate.currentRotate,
    }
  }

  /** In degrees: the editor writes where the text will stand, however it is turned. */
  getTextEditorAngle(): number {
    return this.textRecord.rotate ?? 0
  }

  /** The record of the entity with this content. */
  entityRecord(text: TextData): ObjectAttrs {
    return text
  }
  showText(text: TextData): DbBaseText {
    return this.setPreviewEntity('text', { ...this.entityRecord(text), typeName: this.typeName }) as DbBaseText
  }

  private openEditor(): void {
    this.changeStage('editing')
    cleanupStatus(this)
    const { isSimpleText, textRecord } = this
    const updatePreview = (text: TextData) => this.showText(text)
    const attrs = { ...textRecord, delta: '[]' }
    const request = { isCreatingText: true, isSimpleText, isOwnText: true, attrs, updatePreview }
    this.write = (text) => this.end({ ...attrs, ...text })
    commandOf(this)?.showExternalUI(request, (attrs, type) => {
      if (!this.isRunning) return
      if (type === 'apply' || type === 'confirm') {
        recordText(this, attrs)
        this.end(attrs)
      } else this.cancel()
    })
  }
  /** Ends the editor with this text, as a macro does. */
  write?: (text: TextData) => void

  private get isWriting(): boolean {
    return this.currentChildStage instanceof EditingStage
  }
  override onStartStage(stage: number, repeat?: boolean): void {
    // The step that opened the editor starts the next one, which has nothing to ask.
    if (this.isWriting) cleanupStatus(this)
    else super.onStartStage(stage, repeat)
  }
  override onEnter(source?: StepSource): void {
    if (!this.isWriting) super.onEnter(source)
  }
}
