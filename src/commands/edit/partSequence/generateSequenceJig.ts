import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing.ts'
import type { EntityAttrs } from '#database/core/entity.ts'
import type { Point } from '#geometry/types.ts'
import { newEntityAttrs } from '../../framework/commitChanges.ts'
import { lastUsed } from '../../framework/lastUsed.ts'
import { BaseDlgJig } from '../../framework/panelJigs.ts'

export interface SequenceData {
  /** The record of the new number. */
  data: EntityAttrs
}

interface Look {
  textHeight: number
  textStyleId?: string
}

const LOOK_KEY = 'generateSequence'
const FIRST_LOOK: Look = { textHeight: 3.5 }

/** One more than the highest number in the drawing. */
export function nextNumber(drawing: DbDrawing): number {
  const numbers = drawing
    .getModelsByTypeName(ObjectNameEnum.PartSequence)
    .flatMap(({ attrs }) => (attrs.customedProps?.sequences as number[] | undefined) ?? [])
  return Math.max(0, ...numbers) + 1
}

/** Numbers a part of an assembly: a point on the part, and the turn of the leader that ends at the number. */
export class GenerateSequenceJig extends BaseDlgJig<SequenceData> {
  private look: Look = lastUsed.get(LOOK_KEY, FIRST_LOOK)
  private number = nextNumber(this.drawing)
  private isNumbering = false

  override onPrepare(): void {
    this.maxStage = 2
    this.showDlg(LOOK_KEY, { params: this.look }, (type, look) => {
      if (type === 'closed' || type === 'cancel') this.cancel()
      else if (look) this.take(look)
    })
  }
  private take(look: Partial<Look>): void {
    this.look = { ...this.look, ...look }
    lastUsed.set(LOOK_KEY, this.look)
    this.update()
  }

  override onStartStage(stage: number): void {
    if (this.isNumbering) {
      this.setUserInputControls({ HideDynamicInputInfo: true, DrawAcquireInputLine: false })
      this.setMessage(this.text('cmd.generateSequence.number'), [], this.number)
      return
    }
    const message = stage === 0 ? 'cmd.generateSequence.part' : 'cmd.generateSequence.turn'
    this.setMessage(`${this.text(message)} <${this.number}> []`, [
      { intlId: 'cmd.generateSequence.change', abbreviation: 'N', handle: () => this.askNumber() },
    ])
  }
  private askNumber(): void {
    this.isNumbering = true
    this.resetStage()
  }

  override onUpdate(stage: number): void {
    if (this.isNumbering) {
      const number = Math.round(this.acquireNumber({ clearInput: false }) ?? 0)
      if (number > 0) this.number = number
      return
    }
    const point = this.acquirePoint()?.point
    if (stage === 1 && point && this.startPos) this.showNumber(this.startPos, point)
  }

  private showNumber(position: Point, turnPoint: Point): void {
    const { drawing, look, number } = this
    const textStyleId = look.textStyleId ?? drawing.getCurrentTextStyleId()
    const customedProps = { ...look, textStyleId, turnPoint, sequences: [number] }
    this.data = { data: { ...newEntityAttrs(drawing), position, customedProps } }
    this.setPreviewEntity('sequence', { typeName: ObjectNameEnum.PartSequence, ...this.data.data })
  }

  override onStopStage(stage: number): void {
    if (this.isNumbering) {
      this.isNumbering = false
      this.resetStage()
    } else if (stage === 0) this.startPos = this.acquirePoint()?.point
  }

  override cleanup(): void {
    this.closeAllDlg()
    super.cleanup()
  }
}
