/*
 * Draws a rain-water pipe on a facade from a head and any number of further points. The jig
 * rebuilds the whole pipe from its points for each candidate and refuses one that would make the
 * pipe cross itself. The command places the finished pipe.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { Point } from '#geometry/base/types.ts'
import { rotateVector, sub } from '#geometry/base/vec.ts'
import { GeoRainWaterPipe } from '../../../objects/details/rainWaterPipe.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { ArchCmd, type Placed } from '../../shared/archCmd.ts'
import { MarkJig } from '../../shared/markJig.ts'

interface PipeParams {
  diameter: number
}
/** Where the pipe leaves its head. */
const OUTLET = { x: 0, y: -330 }

class FacadeRainWaterPipeJig extends MarkJig<PipeParams> {
  readonly fields: readonly ParamField<PipeParams>[] = [
    {
      field: 'diameter',
      message: 'arch.rainPipe.diameter',
      kind: 'number',
      default: 100,
      min: 10,
      max: 2000,
      unit: 'mm',
    },
  ]
  /**
   * The head and one more point make a pipe; `nextPoint` never stops asking, so the user ends the
   * input.
   */
  protected override get enough(): number {
    return 2
  }
  protected nextPoint(count: number): string {
    return count ? 'arch.rainPipe.next' : 'arch.rainPipe.head'
  }
  /** The head hangs at the first point, and the pipe goes down from it. */
  protected build([position, ...others]: readonly Point[]): Placed {
    const { diameter } = this.params
    // The object itself is placed with `rotate`, so the points are turned back by the same angle,
    // here in radians, into its own axes. Without that the turn would apply twice.
    const { currentAngle, currentRotate: rotate } = this.view.coordinate
    const path = [OUTLET, ...others.map((point) => rotateVector(sub(point, position), -currentAngle))]
    // With the head alone the path has just the outlet, and there are no sides to compute yet.
    const dataArr = path.length > 1 ? GeoRainWaterPipe.sideLines(path, diameter) : []
    const customedProps = { pipeHeaderPoint: OUTLET, diameter, dataArr }
    return { typeName: ArchObjectNameEnum.FacadeRainWaterPipe, position, rotate, customedProps }
  }
  /**
   * Tries the pipe with the new point before it is taken, and the hint tells why it is refused.
   */
  protected override accepts(point: Point): boolean {
    const { dataArr } = this.build([...this.points, point]).customedProps as { dataArr: [] }
    const isFree = !GeoRainWaterPipe.crossesItself(dataArr)
    if (!isFree) this.setHint(this.text('arch.rainPipe.crosses'))
    return isFree && super.accepts(point)
  }
}

/** A rain-water pipe on a facade. */
export default class FacadeRainWaterPipeCmd extends ArchCmd<Placed> {
  protected readonly label = 'FacadeRainWaterPipeCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.RAIN_WATER_PIPE

  override initJig(attrs: this['attrs']) {
    return new FacadeRainWaterPipeJig(attrs)
  }
  /**
   * Without a finished pipe nothing is placed.
   */
  override onEnd(pipe?: Placed): Promise<unknown> | undefined {
    return pipe && this.place([pipe])
  }
}
