/*
 * Asks for entities and then a point, and writes their summed area there as text. The jig computes
 * the text for both the preview and the final placing, so the two follow the same rules.
 */
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbCurve } from '#database/entities/base/curve.ts'
import type { Point } from '#geometry/base/types.ts'
import { type DbRoom, isDbRoom, oncePerSpace } from '../../../objects/spaces/room.ts'
import { archTextRecord } from '../../../shared/annotation/writings.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchCmd, type Placed } from '../../shared/archCmd.ts'
import { isHatch } from '../holes/hatchHoles.ts'
import { toAreaStr } from './areaText.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'

interface Asked {
  areas: DbEntity[]
  position: Point
}

/**
 * Rooms come first and use their stored area; hatches and closed curves are measured. Whatever
 * else is passed gives 0, which the selection filter relies on to turn it away.
 */
const areaOf = (entity: DbEntity): number =>
  isDbRoom(entity)
    ? (entity as DbRoom).customedProps.area
    : isHatch(entity)
      ? entity.getArea()
      : isDbCurve(entity) && entity.closed()
        ? entity.getArea()
        : 0

class AreaCalculationJig extends AskJig<Asked> {
  /**
   * The areas have to be asked for first, since the preview of the position shows their sum.
   */
  readonly questions: readonly Question<Asked>[] = [
    {
      ...{ key: 'areas', kind: 'objects', ask: 'arch.areaText.select', takesSelected: true },
      filter: (entity) => areaOf(entity) > 0,
      options: { cancelWithoutSelection: true },
    },
    { key: 'position', kind: 'point', ask: this.text('cmd.specify.A', { A: 'noun.point.insert' }) },
  ]

  /** As it will stand there. */
  textAt(areas: readonly DbEntity[], position: Point): Placed {
    const rooms = areas.filter(isDbRoom)
    const shapes = areas.filter((entity) => !isDbRoom(entity))
    // Only rooms pass through oncePerSpace. Other shapes are added one by one, so two that overlap
    // both count in full.
    const area = [...shapes, ...oncePerSpace(rooms)].reduce((sum, entity) => sum + areaOf(entity), 0)
    const content = toAreaStr(area, this.drawing.systemVariable.insertUnits)
    const drawingRatio = symbolRatio(this)
    const rotate = this.view.coordinate.currentRotate
    // The colour comes after the spread so that it replaces one that the record may bring along.
    return { ...archTextRecord({ content, drawingRatio }, { position, rotate }), color: DEFAULT_COLOR.byLayer }
  }
  protected override onPoint(point: Point): void {
    // As long as no areas are answered, the empty list gives a sum of 0.
    this.setPreviewEntity('text', this.textAt(this.answers.areas ?? [], point))
  }
}

/** Writes the area of closed shapes, hatches and rooms. */
export default class AreaCalculationCmd extends ArchCmd<Asked> {
  protected readonly label = 'AreaCalculationCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.PUB_TEXT
  declare jig?: AreaCalculationJig

  override initJig(attrs: this['attrs']) {
    return new AreaCalculationJig(attrs)
  }
  override onEnd(asked?: Asked): Promise<unknown> | undefined {
    // Without answers or a jig there is no text, and the command ends without placing anything.
    const text = asked && this.jig?.textAt(asked.areas, asked.position)
    return text && this.place([text])
  }
}
