/*
 * Draws a section line between two clicks, single or double. The jig asks for both points and
 * shows a preview through the same function that makes the final records, so what is seen and what
 * is stored have the same shape. The command adds the layer, commits the lines and starts again
 * with the same sub-type.
 */
import { isOnSheet } from '#commands/draw/paperRatio.ts'
import { startAgain } from '#commands/draw/startAgain.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { queueDrawn } from '../../shared/drawn.ts'
import { thinLayer } from '../../shared/thinLayer.ts'
import { sectionLines } from './sectionLine.ts'

interface Clicks {
  first: Point
  second: Point
}

/** Its break is drawn for a model that is printed at 1:100. */
const ON_SHEET = 1 / 100

/**
 * On a sheet the sizes shrink to a hundredth: the 200 by which a line runs on, and the gap of 200
 * between two lines, both become 2.
 */
const recordsOf = ({ first, second }: Clicks, drawing: DbDrawing, isDouble: boolean) =>
  sectionLines(first, second, isDouble, isOnSheet(drawing) ? ON_SHEET : 1).map((points) => ({
    typeName: ObjectNameEnum.PolylinePlus,
    dataArray: itemsThrough(points),
  }))

class SectionLineJig extends AskJig<Clicks> {
  readonly questions: readonly Question<Clicks>[] = [
    { key: 'first', kind: 'point', ask: 'structure.sectionLine.first' },
    {
      ...{ key: 'second', kind: 'point', ask: 'structure.sectionLine.second' },
      from: ({ first }: Partial<Clicks>) => first,
      // Two equal points give no direction for the line; the answer is the id of the message to
      // show.
      refuse: (second: Point, { first }: Clicks) => (samePoint(first, second) ? 'structure.samePoint' : undefined),
    },
  ]
  protected override onPoint(point: Point): void {
    const { first } = this.answers
    // Before the first click, or while the pointer rests on it, there is no line to show, and the
    // preview gets an empty list.
    const isShown = first && !samePoint(first, point)
    const records = isShown ? recordsOf({ first, second: point }, this.drawing, this.attrs.subType === 'double') : []
    this.setPreviewEntities('section', records)
  }
}

/** A thin line that is broken in its middle and runs on past both clicks; with the sub-type "double" two of them. */
export default class SectionLineCmd extends BaseCmd<Clicks> {
  override initJig(attrs: this['attrs']) {
    return new SectionLineJig(attrs)
  }
  override onEnd(clicks?: Clicks): void {
    if (!clicks) return
    const { drawing, attrs } = this
    const layer = thinLayer(drawing)
    const lines = recordsOf(clicks, drawing, attrs.subType === 'double').map((record) => ({ ...record, layer }))
    // The sub-type goes along, or a double line would be followed by a single one.
    startAgain(
      this,
      { subType: attrs.subType },
      commitChanges(this, 'SectionLineCmd', [], (transaction) => void queueDrawn(transaction, lines)),
    )
  }
}
