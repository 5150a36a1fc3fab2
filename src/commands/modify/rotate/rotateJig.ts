/*
 * Asks for a rotation about the base point and shows it while the pointer moves. ReferenceJig
 * leads through the stages and calls the methods here to read, measure and finish. Typed and
 * measured angles are in degrees, while amounts, motions and results are in radians. A single
 * rotation or copy ends the jig at once; in the continuous mode angles are gathered until the user
 * confirms them.
 */
import { MAX_PREVIEW_ENTITY_NUM } from '#common/limits.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { directionAngle, toDegree, toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { applyMotions, type Motion } from '../../framework/previews/motion.ts'
import { InputMode, type Keyword } from '../../framework/input/vocabulary.ts'
import { Ask, ReferenceJig } from '../referenceJig.ts'

export interface RotateData {
  models: DbEntity[]
  center: Point
  copy: boolean
  /** Radians; more than one only for copies. */
  angles: number[]
}

type CopyMode = boolean | 'continious'

export class RotateJig extends ReferenceJig<RotateData> {
  readonly operation = 'rotate'
  protected readonly kind = 'ROTATE'
  protected readonly prompts = {
    value: 'cmd.rotate.angleOf',
    reference: 'cmd.rotate.referenceAngle',
    wanted: 'cmd.rotate.newAngle',
  }
  copyMode: CopyMode = false
  /**
   * Radians, each counted from the originals and not from the copy before: 30 and then 90 degrees
   * put the second copy at 90, not at 120.
   */
  private readonly continuousCopiedAngles: number[] = []

  protected fieldAt(): InputMode {
    return InputMode.ANGLE
  }
  protected override readValue(): number | undefined {
    const found = this.acquireAngle()
    return found && toRadian(found.amount)
  }
  /**
   * Only a typed angle counts here. Without one the base class measures from the center to the
   * cursor itself.
   */
  protected override readTyped(): number | undefined {
    this.acquireAngle()
    return this.values.typed?.angle
  }
  /**
   * Counts from the current angle of the view, as a direction of 90 degrees in a view turned by 30
   * measures 60.
   */
  protected override measure(from: Point, to: Point): number {
    return toDegree(directionAngle(from, to) - this.view.coordinate.currentAngle)
  }
  /**
   * With a reference of 30 and 75 wanted, the selection turns by 45 degrees, returned as a quarter
   * of pi.
   */
  protected override amountFor(wanted: number): number {
    return toRadian(wanted - (this.reference ?? 0))
  }
  protected override motions(rotate: number): Motion[] {
    return [{ rotate, base: this.center }]
  }

  protected override get valueKeywords(): Keyword[] {
    if (this.copyMode) return []
    const copy = (mode: CopyMode) => () => {
      // The mode is set before the stage is reset, so that keywords read afterwards no longer
      // offer a copy.
      this.copyMode = mode
      this.leaveOriginals()
    }
    return [
      { intlId: 'cmd.rotate.copy', abbreviation: 'C', handle: copy(true) },
      { intlId: 'cmd.rotate.copies', abbreviation: 'M', handle: copy('continious') },
    ]
  }

  protected override finish(angle: number): void {
    if (this.copyMode !== 'continious') {
      this.finishWith([angle])
      return
    }
    // The jig goes on from here: the angle is kept, its copies are drawn, and the next one is
    // asked for.
    this.continuousCopiedAngles.push(angle)
    this.showCopies()
    this.resetStage(Ask.value)
  }
  private finishWith(angles: number[]): void {
    const { selected: models, center, copyMode } = this
    this.end({ models, center, copy: Boolean(copyMode), angles })
  }

  /** The copies that were placed one by one. */
  override confirmed(): RotateData | undefined {
    const { selected: models, center, continuousCopiedAngles: angles } = this
    return angles.length ? { models, center, copy: true, angles } : undefined
  }

  private showCopies(): void {
    const { selected, continuousCopiedAngles: angles } = this
    // Only whole sets are drawn. Were the limit 1000 with 300 entities selected, the first three
    // angles would be shown; later ones still belong to the result.
    const room = Math.floor(MAX_PREVIEW_ENTITY_NUM / selected.length)
    const copies = angles.slice(0, room).flatMap((angle) =>
      selected.map((entity) => {
        const copy = entity.clone()
        applyMotions(copy, this.motions(angle))
        return copy
      }),
    )
    this.setPreviewEntities('copies', copies)
  }

  /** Takes the angle that is shown, or the copies that were placed. */
  override onEnterEmpty(): void {
    const { currentStage: stage, amount } = this
    // Has to come first, since it covers the stages of the next branch too. The angle under the
    // pointer is dropped here and only placed ones count; in the other modes a zero or missing
    // amount gives an empty list.
    if (this.copyMode === 'continious' && stage >= Ask.value) this.finishWith(this.continuousCopiedAngles)
    else if (stage === Ask.value || stage === Ask.wanted) this.finishWith(amount ? [amount] : [])
    else super.onEnterEmpty()
  }
}
