/*
 * Slants the extension lines of selected linear dimensions to one angle. The jig collects
 * dimensions, then takes a typed angle or two points, and previews the result whenever the whole
 * degree changes. Its result goes to the command, which computes the records again from the stored
 * dimensions and commits them together.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DbLinearDimension } from '#database/entities/dimension/linear.ts'
import type { Point } from '#geometry/base/types.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { InputMode } from '../../framework/input/vocabulary.ts'
import type { PreviewRecord } from '../../framework/previews/previewSet.ts'
import { BaseSelectThenActJig } from '../../framework/stages/selectThenActJig.ts'
import { slantedRecord } from './slant.ts'

export interface ObliqueDimensions {
  entities: DbLinearDimension[]
  /** Whole degrees from the x axis. */
  oblique?: number
}

const SLANTED = 'slanted'
/**
 * Limits the previews only; the command still changes the whole selection.
 */
const MAX_PREVIEWS = 200

/** Asks for linear dimensions, and for an angle: typed, or shown by two points. */
export class DimensionObliqueJig extends BaseSelectThenActJig<ObliqueDimensions> {
  readonly operation = 'move'
  private from?: Point
  private oblique?: number

  override get ableToEditLocked(): boolean {
    return false
  }
  override canOperate(entity: DbEntity): boolean {
    return entity instanceof DbLinearDimension
  }

  /**
   * Without a first point an angle can be typed or a point clicked; with one, the angle is
   * measured from there.
   */
  override onStartAct(): void {
    this.startPos = this.from
    this.setCursor('cross')
    this.inputViewController.setInputMode(this.from ? InputMode.ANGLE : InputMode.INPUT)
    this.setUserInputControls({ PressEnterToCancelJig: true })
    this.setMessage(this.text('cmd.specify.A', { A: this.from ? 'noun.point.next' : 'cmd.dimension.obliqueAngle' }))
  }

  override onUpdate(stage: number): void {
    if (stage === 0) return
    const angle = this.acquireAngle()?.angle
    // The angle is read in the user's axes, and slantedRecord wants it from the drawing's: 30 with
    // axes turned by 15 becomes 45.
    const turn = angle === undefined ? undefined : Math.round(angle + this.view.coordinate.currentRotate)
    if (turn === this.oblique) return
    this.oblique = turn
    const shown = turn === undefined ? [] : (this.selected.slice(0, MAX_PREVIEWS) as DbLinearDimension[])
    const records = shown.map((one) => {
      // The preview must not carry the identity of the stored dimension.
      const { id: _id, cid: _cid, ...attrs } = slantedRecord(one, turn as number)
      return { ...attrs, typeName: one.typeName } as PreviewRecord
    })
    this.setPreviewEntities(SLANTED, records)
  }

  override onStopAct(): void {
    const { oblique, nextPos } = this
    // Compared with undefined because 0 is a valid angle. A click that gives no angle becomes the
    // first point.
    if (oblique !== undefined) this.end({ entities: this.selected as DbLinearDimension[], oblique })
    else this.from = nextPos
  }
}

export default class DimensionObliqueCmd extends BaseCmd<ObliqueDimensions> {
  override initJig(attrs: this['attrs']): DimensionObliqueJig {
    return new DimensionObliqueJig(attrs)
  }
  override onEnd({ entities = [], oblique }: Partial<ObliqueDimensions> = {}): void {
    if (oblique === undefined) return
    // Dimensions destroyed in the meantime are left out.
    const present = entities.filter((entity) => !entity.isDestroyed())
    void commitChanges(this, 'dimensionOblique', present, (transaction) => {
      for (const dimension of present) {
        dimension.updateAttrs((draft) => {
          Object.assign(draft, slantedRecord(dimension, oblique))
        })
        transaction.updateEntity(dimension)
      }
    })
  }
}
