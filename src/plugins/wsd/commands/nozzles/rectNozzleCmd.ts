/*
 * Drags out rectangles, previews the sprinklers that fit into them and stores those sprinklers
 * with the pipes that join them. The jig turns two corners and the row angle into a grid, and the
 * preview, the refusal and the result get theirs from the same calculation, so what is shown
 * agrees with what is placed. Each finished rectangle is submitted as one result, after which the
 * jig goes on to the next. The command then queues pipes and nozzles in one transaction, with
 * system and elevation read from the jig.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { textBesideLine } from '../../../shared/leaders/textPlaces.ts'
import { type Corners, turnedRectangle } from '../../../shared/placing/arranging.ts'
import type { Placed } from '../../../shared/placing/placed.ts'
import { symbolRatio } from '../../../shared/placing/symbolRatio.ts'
import { rectNozzleFields } from '../../panels/nozzles/nozzleFields.ts'
import type { RectNozzleParams } from '../../panels/nozzles/nozzleRecord.ts'
import { queuePipe } from '../pipe/newPipe.ts'
import { CornersJig, outlineOf } from './cornersJig.ts'
import { gapsAlong, type NozzleGrid, nozzleGrid, pipesIn } from './grid.ts'
import { nozzleOf, nozzlePreviewLayer, protectedArea, queueNozzles } from './nozzles.ts'

interface Filled {
  nozzles: Placed[]
  pipes: readonly [Point, Point][]
}

/**
 * Font size of the distance texts before the symbol ratio: with a ratio of 100 they get 250.
 */
const LETTERS = 2.5
/** So many follow the pointer; more are told by their distances alone. */
const SHOWN = 400
/** Branch pipes begin with the size for one sprinkler. */
const FIRST_SIZE = 25

class RectNozzleJig extends CornersJig<RectNozzleParams, Filled> {
  readonly fields = rectNozzleFields
  protected override readonly panelKey = 'RECT_NOZZLE_PANEL'

  /**
   * The row angle counts from the axes of the current view, so a row angle of 30 in a view turned
   * by 15 gives 45 degrees. nozzlesAt turns the symbols by the same sum; change both together, or
   * the symbols no longer follow their rows.
   */
  private cornersTo(corner: Point, opposite: Point): Corners {
    const { currentRotate } = this.view.coordinate
    return turnedRectangle(corner, opposite, toRadian(this.params.rowAngle + currentRotate))
  }
  private nozzlesAt({ points }: NozzleGrid): Placed[] {
    const nozzle = nozzleOf(this.params, this.drawing, symbolRatio(this))
    const rotate = this.params.rowAngle + this.view.coordinate.currentRotate
    // nozzleOf may give nothing; spreading undefined is harmless, and the next line then returns
    // an empty list.
    const customedProps = { ...(nozzle?.customedProps as object), shelterPipe: true }
    return nozzle ? points.map((position) => ({ ...nozzle, position, rotate, customedProps })) : []
  }

  protected records(corner: Point, opposite: Point): TemplateRecord[] {
    const corners = this.cornersTo(corner, opposite)
    const grid = nozzleGrid(corners, this.params)
    const { points, inRow, inColumn } = grid
    // Beyond the limit no symbol is drawn at all, rather than the first 400: 400 points show 400
    // nozzles, 401 show none. The areas and distance texts below are cut to the first 400 instead.
    const shown = points.length > SHOWN ? [] : this.nozzlesAt(grid)
    const layerId = nozzlePreviewLayer(this.params.pipeLineType, this.drawing)
    // Where the spacing is 0, twice the edge distance takes its place: an edge of 1800 gives a
    // field 3600 wide.
    const field = [inRow.spacing || 2 * inRow.edge, inColumn.spacing || 2 * inColumn.edge] as const
    return [
      ...outlineOf(corners),
      ...shown.map((nozzle) => ({ ...nozzle, layerId })),
      ...(this.params.isProtectionRadius ? points.slice(0, SHOWN).map((at) => protectedArea(at, field)) : []),
      ...(points.length
        ? [...gapsAlong(corners[0], corners[1], inRow), ...gapsAlong(corners[0], corners[3], inColumn)]
            .slice(0, SHOWN)
            .map((gap) => this.distanceText(gap))
        : []),
    ]
  }
  /**
   * The distance is rounded to a whole number, so 2999.6 reads 3000. The text keeps half its font
   * size away from the line.
   */
  private distanceText([from, to]: readonly [Point, Point]): TemplateRecord {
    const fontSize = LETTERS * symbolRatio(this)
    return {
      ...{ typeName: ObjectNameEnum.MultiText, fontSize, color: DEFAULT_COLOR.previewColor },
      ...textBesideLine(from, to, { gap: fontSize / 2, layout: this.view.coordinate.currentRotate }),
      delta: deltaOf(String(Math.round(distance(from, to)))),
    }
  }

  /**
   * A rectangle in which the grid has no point is refused with this text key; undefined lets it
   * pass.
   */
  protected refusal(corner: Point, opposite: Point): string | undefined {
    return nozzleGrid(this.cornersTo(corner, opposite), this.params).points.length ? undefined : 'wsd.nozzle.noRoom'
  }
  protected span(corner: Point, opposite: Point): void {
    const grid = nozzleGrid(this.cornersTo(corner, opposite), this.params)
    // The promise is not awaited: the next rectangle is asked for right after this one is handed
    // over.
    void this.submit({ nozzles: this.nozzlesAt(grid), pipes: pipesIn(grid, this.params.connectPipeWay) })
    this.nextRectangle()
  }
}

/** Fills rectangles with sprinklers and the pipes that join them, each as one step. */
export default class RectNozzleCmd extends BaseCmd<Filled> {
  override initJig(attrs: this['attrs']) {
    return new RectNozzleJig(attrs)
  }
  override onEnd(filled?: Filled): Promise<unknown> | undefined {
    const params = (this.jig as RectNozzleJig | undefined)?.params
    if (!filled || !params) return undefined
    const { pipeLineType: system, elevation } = params
    const look = { system, elevation, diameter: FIRST_SIZE, drawingRatio: symbolRatio(this) }
    return commitChanges(this, 'RectNozzleCmd', [], (transaction) => {
      for (const ends of filled.pipes) queuePipe(ends, look, transaction)
      queueNozzles(filled.nozzles, system, transaction)
    })
  }
}
