/*
 * Places a surface roughness sign, either directly on a curve or at the end of a leader.
 * OnCurveJig supplies the base and one further point, build turns them into a record for both
 * preview and result, and the command commits that record. The isLeaderType param switches between
 * the two forms and affects sliding, rotation and the stored points alike.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { refEntAt, squareOffset } from '#database/entities/datum/symbolOnCurve.ts'
import type { RoughnessData, RoughnessProps } from '#database/entities/roughness/geoRoughness.ts'
import { defaultRoughness } from '#database/entities/roughness/roughness.ts'
import type { Point } from '#geometry/base/types.ts'
import { mul, sub } from '#geometry/base/vec.ts'
import { direction } from '#geometry/line/lineMath.ts'
import { paperRatio } from '../../draw/paperRatio.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import type { Keyword } from '../../framework/input/vocabulary.ts'
import type { PreviewRecord } from '../../framework/previews/previewSet.ts'
import { commitSymbol } from '../commitSymbol.ts'
import { OnCurveJig, type Standing } from '../onCurveJig.ts'
import { roughnessFields, roughnessWords } from './roughnessFields.ts'

export class CreateMechSurfaceRoughnessJig extends OnCurveJig<RoughnessData> {
  protected readonly baseMessage = 'noun.datumSymbol.pointOrLineOrArc'
  readonly fields = roughnessFields
  protected readonly pointCount = 1
  /** The arrow of a leader stays where it was put. */
  protected override get slides(): boolean {
    // Without a leader the foot follows the pointer along the curve, so the base is only settled
    // with the second point.
    return !this.params.isLeaderType
  }

  protected override get words(): Keyword[] {
    const { isLeaderType } = this.params
    return [
      ...roughnessWords(
        this.params,
        (changes) => this.changeParams(changes),
        (question) => this.askFor(question),
      ),
      {
        intlId: isLeaderType ? 'cmd.roughness.onSurface' : 'cmd.roughness.withLeader',
        abbreviation: isLeaderType ? 'S' : 'L',
        // The switch flips first and the stage restarts afterwards, so that the prompt is built
        // from the new form and offers the opposite one.
        handle: () => {
          this.changeParams({ isLeaderType: !isLeaderType })
          this.resetStage()
        },
      },
    ]
  }

  /**
   * Only one point behind the base is used. Until the pointer has given it there is no record and
   * so no preview.
   */
  protected override build({ point, curve, place }: Standing, [next]: readonly Point[]): PreviewRecord | undefined {
    if (!next) return undefined
    const { isLeaderType } = this.params
    const size = paperRatio(this.drawing)
    // Without a current style this is undefined, and styleId is left out of the record.
    const styleId = this.drawing.currentMSRStyle?.selId
    // A pointer that rests on the surface gives no side.
    const away = place && squareOffset(place, next, size)
    // The symbol point tells the direction in which the sign stands, scaled by the paper ratio. On
    // a curve the direction comes from squareOffset; at a free point, from base to pointer.
    const symbolPoint = mul(direction({ x: 0, y: 0 }, away ?? sub(next, point)), size)
    // The params override the defaults, so a value that the panel has not set is still present. A
    // leader also keeps its end relative to the base: base (10, 10) and pointer (25, 30) give (15,
    // 20). The ratio is stored only when it differs from 1.
    const customedProps: RoughnessProps = {
      symbolPoint,
      data: { ...defaultRoughness, ...this.params },
      drawingRotate: isLeaderType ? this.view.coordinate.currentRotate : 0,
      ...(styleId && { styleId }),
      ...(size !== 1 && { ratio: size }),
      ...(isLeaderType && { connectBasePoint: sub(next, point) }),
      ...(curve && place && { refEnt: refEntAt(curve, place, symbolPoint) }),
    }
    return { typeName: ObjectNameEnum.SurfaceRoughness, position: point, customedProps }
  }
}

export class CreateMechSurfaceRoughnessCmd extends BaseCmd<PreviewRecord> {
  override initJig(attrs: this['attrs']): CreateMechSurfaceRoughnessJig {
    return new CreateMechSurfaceRoughnessJig(attrs)
  }
  override undo(): void {
    this.jig?.undo?.()
  }
  override onEnd(made?: PreviewRecord): void {
    // Nothing is stored when the jig ends without a record.
    if (made) commitSymbol(this, 'CreateMechSurfaceRoughnessCmd', made)
  }
}
