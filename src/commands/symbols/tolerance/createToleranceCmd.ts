/*
 * Places a new tolerance frame with a leader. The jig collects a point, on a curve or free, and
 * then any number of further points, and builds a preview record from them; the last point becomes
 * the position of the frame. The record holds the leader relative to that position, so frame and
 * leader move as one. When the jig ends, the command commits the record as it stands.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbFcf } from '#database/entities/tolerance/fcf.ts'
import { GB_FCF, type GBFcfProps } from '#database/entities/tolerance/gbFcf.ts'
import { findCurrentDimensionStyle } from '#database/styles/dimensionStyles.ts'
import type { Point } from '#geometry/base/types.ts'
import { rotateVector, sub } from '#geometry/base/vec.ts'
import { paperSizes } from '../../dimension/paperSizes.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import type { Keyword } from '../../framework/input/vocabulary.ts'
import type { PreviewRecord } from '../../framework/previews/previewSet.ts'
import { commitSymbol } from '../commitSymbol.ts'
import { OnCurveJig, type Standing } from '../onCurveJig.ts'
import { textOf, toleranceFields, type ToleranceParams } from './toleranceText.ts'

/** The points of the leader from its target, the last one that of the frame; Enter ends it. */
export class CreateToleranceJig extends OnCurveJig<ToleranceParams> {
  protected readonly baseMessage = 'noun.datumSymbol.pointOrLineOrArc'
  readonly fields = toleranceFields
  protected readonly pointCount = Infinity

  override onStartStage(): void {
    super.onStartStage()
    // Space has to stay an ordinary character here, or it would end a typed value.
    this.setUserInputControls({ TreatSpaceAsEnter: false })
  }

  protected override get words(): Keyword[] {
    const handle = () =>
      this.askFor({
        ask: 'cmd.tolerance.value',
        present: this.params.value,
        take: (value) => this.changeParams({ value }),
      })
    return [{ intlId: 'noun.tolerance.value', abbreviation: 'V', handle }]
  }

  protected override build({ point, curve }: Standing, points: readonly Point[]): PreviewRecord | undefined {
    // With nothing but the target known there is no place for the frame yet, hence no preview.
    const position = points.at(-1)
    if (!position) return undefined
    const { drawing, params } = this
    // The angle is in radians and turns the leader's points back; the rotation is the same turn in
    // degrees, for the record.
    const { currentAngle, currentRotate } = this.view.coordinate
    // Seen from the frame, which lies level in the coordinate system.
    const lead = [point, ...points.slice(0, -1)].map((one) => rotateVector(sub(one, position), -currentAngle))
    const styleId = findCurrentDimensionStyle(drawing)?.selId
    const { dimScale } = paperSizes(drawing, styleId, {}).fit ?? {}
    const frame = { text: textOf(params), ...(styleId && { styleId }), ...(dimScale && { dimScale }) }
    const [row] = drawing.createTempEntity<DbFcf>(ObjectNameEnum.FeatureControlFrame, { ...frame }).toGeoFcf().rects
    // The frame grows away from its leader, which meets it in the middle of a side.
    const isLeft = lead[lead.length - 1].x > 0
    // A leader arriving from (-60, 0) gives x 0 and the frame runs to the right; from (60, 0) the
    // frame starts one row width further left. Half the row height puts the leader at the middle
    // of the first row.
    const location = { x: isLeft && row ? -row.width : 0, y: row ? row.height / 2 : 0 }
    const customedProps: GBFcfProps = {
      guideLine: { points: lead, ...(curve && { ref: { id: curve.selId } }) },
      fcf: { ...frame, location },
      topText: params.topText,
      bottomText: params.bottomText,
    }
    return { typeName: GB_FCF, position, rotate: currentRotate, customedProps }
  }
}

export class CreateToleranceCmd extends BaseCmd<PreviewRecord> {
  override initJig(attrs: this['attrs']): CreateToleranceJig {
    return new CreateToleranceJig(attrs)
  }
  override undo(): void {
    this.jig?.undo?.()
  }
  override onEnd(made?: PreviewRecord): void {
    if (made) commitSymbol(this, 'CreateToleranceCmd', made)
  }
}
