/*
 * Draws a handrail in plan as a strip that starts at its own origin and goes up along y. A single
 * strip stands beside one run, a continuous one also turns round the well. Given a cut, the lines
 * are divided along it according to `cutType`. Which ends of a single strip are closed depends on
 * the storey and on the run that is cut.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { LineRecord } from '#geometry/base/types.ts'
import { ArchType } from '../../../shared/names.ts'
import { type Cut, dividedLines, type KeptPart, lineBetween, linesAlong } from '../cut.ts'
import { DbPlanStair } from '../stair.ts'
import { StoreyType } from '../straight/geoLineStair.ts'

export interface HandrailProps {
  handrailWidth: number
  /**
   * Up to the outer line; the inner line of a continuous handrail ends `handrailWidth` lower.
   */
  handrailLength: number
  /** Goes round the well and down beside the other run. */
  handrailContinue: boolean
  wellWidth: number
  storeyType: number
  /**
   * Steps of the first run, compared with `numberOfCuttingSteps` to tell which run is cut on a
   * first floor.
   */
  upStairStepNum: number
  numberOfCuttingSteps: number
  upPlatformStairWidth: number
  downPlatformStairWidth: number
  handrailExtendsBetweenFloor: number
  cutType: KeptPart
  /** The cut of the run beside which it stands, in its own frame; none beside a run that isn't cut. */
  cut?: Cut
  stairId?: string
}

export const defaultHandrail: HandrailProps = {
  ...{ handrailWidth: 60, handrailLength: 2500, handrailContinue: false, wellWidth: 200 },
  ...{ storeyType: StoreyType.MIDDLE, upStairStepNum: 0, numberOfCuttingSteps: 0 },
  ...{ upPlatformStairWidth: 0, downPlatformStairWidth: 0, handrailExtendsBetweenFloor: 0, cutType: 'both' },
}

/**
 * Drops lines that extend no more than 1 in either direction, such as the ends of a strip without
 * width.
 */
const isSeen = ({ x1, y1, x2, y2 }: LineRecord): boolean => Math.abs(x1 - x2) > 1 || Math.abs(y1 - y2) > 1

/** The strip of a handrail beside a run, from its foot up to the landing. */
export class DbHandrail extends DbPlanStair<HandrailProps> {
  static override readonly typeName: string = ArchType.HANDRAIL
  static override readonly defaultProps = defaultHandrail
  static override readonly refs: readonly RefPath[] = [{ path: 'customedProps.stairId', lone: 'drop' }]

  override buildTemplateEntitiesAttributes(props: HandrailProps): TemplateRecord[] {
    const lines = props.handrailContinue ? continuousHandrail(props) : this.singleHandrailAttrs(props)
    return lines.filter(isSeen).map((line) => ({ typeName: ObjectNameEnum.Line, color: 'ByBlock', ...line }))
  }

  singleHandrailAttrs(props: HandrailProps): LineRecord[] {
    const { handrailWidth: width, handrailLength: length, storeyType, upStairStepNum, numberOfCuttingSteps } = props
    // These lines across the ends aren't passed to `dividedLines`, so the cases below settle which
    // of them are drawn.
    const level = (y: number) => lineBetween({ x: 0, y }, { x: width, y })
    const sides = [0, width].map((x) => lineBetween({ x, y: 0 }, { x, y: length }))
    const broken = props.cut ? dividedLines(sides, props.cut, props.cutType) : sides
    if (storeyType !== StoreyType.FIRST) return [level(length), level(0), ...broken]
    // With the cut in the first run, the upper end is behind the cut and stays open.
    if (upStairStepNum >= numberOfCuttingSteps) return [level(0), ...broken]
    // With the cut in the second run, the strip is closed at the landing. Beside a run that isn't
    // cut, the lower end gets its line from `firstLayerBreakLine`.
    return [level(length), ...(props.cut ? broken : this.firstLayerBreakLine(sides, props))]
  }

  /** Both sides begin where the first floor ends them, with a line across. */
  firstLayerBreakLine(sides: readonly LineRecord[], props: HandrailProps = this.customedProps): LineRecord[] {
    const { upPlatformStairWidth: up, downPlatformStairWidth: down, handrailExtendsBetweenFloor } = props
    const lowest = -(Math.max(up, down) + handrailExtendsBetweenFloor)
    // Reads the position of the placed object, so the result doesn't depend on the properties
    // alone. With depths of 1500 and 1800 and no extension, a strip placed at y = -1800 begins at
    // 300; at other heights it begins at 0.
    const y1 = Math.abs(this.attrs.position.y - lowest) <= DEFAULT_TOL ? Math.abs(up - down) : 0
    const [left, right] = sides.map((side) => ({ ...side, y1 }))
    return [left, right, { x1: left.x1, y1, x2: right.x1, y2: y1 }]
  }
}

/** An outer and an inner line round the well, closed at both feet. */
function continuousHandrail({
  handrailWidth: width,
  handrailLength: length,
  wellWidth,
  cut,
  cutType,
}: HandrailProps): LineRecord[] {
  // With a well of 200 and a width of 60, the outer line spans 0 to 320 and the inner one 60 to
  // 260, which leaves the well itself free.
  const far = wellWidth + 2 * width
  const round = (left: number, right: number, top: number) =>
    linesAlong([
      { x: left, y: 0 },
      { x: left, y: top },
      { x: right, y: top },
      { x: right, y: 0 },
    ])
  const foot = (x: number) => lineBetween({ x, y: 0 }, { x: x + width, y: 0 })
  // The feet are in the list before it is divided, unlike the ends of a single strip, so the cut
  // applies to them too.
  const lines = [...round(0, far, length), ...round(width, far - width, length - width), foot(0), foot(far - width)]
  return cut ? dividedLines(lines, cut, cutType) : lines
}
