/*
 * Draws a street inlet as a row of grates, as a block or as a library symbol, and answers what a
 * pipe needs to know about it. A pipe asks through standsOn whether it ends here, which depends on
 * reach, and through gapOn how much of it is hidden. For a row of grates, the drawing, the reach
 * and the gap all come from the same count and cell size, so they have to change together.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { GripPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { bboxToPoints, isDefaultBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, distance, rotateVector } from '#geometry/base/vec.ts'
import { travelAt } from '#plugins/shared/joints/axis.ts'
import type { ConnectionLine } from '#plugins/shared/lines/contacts.ts'
import { DbBaseDevice, lineRefs } from '#plugins/shared/lines/device.ts'
import { WaterType } from '../../names.ts'
import { amount, heightField, rotateField, yesNo } from '../../../shared/objects/fields.ts'
import { withFields } from '../../../shared/objects/withFields.ts'

export interface InletProps {
  /** How many grates it has. */
  type: string
  equivalent: number
  flow: number
  /** Metres. */
  elevation: number
  /** Of the pipe that leads to it. */
  pipeLength: number
  scale: number
  angle: number
  /** Whether its pipe is left out below it. */
  shelter: boolean
  flipLR: boolean
  flipUD: boolean
  /** It looks like this block, whose base point stands beside its position. */
  blockId?: string
  /**
   * From the position to the base point of the block; the grip is shown there.
   */
  blockBasePointOffset?: Point
  /** Or like this symbol of the library. */
  symbolId?: string
  /** The one pipe that leads to it. */
  pipeIds: string
}

/** Not a row of grates. */
const isOfBlock = ({ blockId, symbolId }: Partial<InletProps>): boolean => Boolean(blockId || symbolId)

/**
 * Side of one square cell. A grate takes two of them, so it is 1000 long and 500 wide before
 * scaling.
 */
const CELL = 500
/**
 * What the panel offers; countOf accepts stored values up to 100.
 */
const counts = ['1', '2', '3', '4', '5', '6']
/**
 * Looked for anywhere within the type of a pipe, so longer names that contain it match too.
 */
const RAIN = '雨水'

const fields: readonly ParamField<InletProps & { rotate: number }>[] = [
  {
    ...{ field: 'type', message: 'wsd.inlet.grates', kind: 'select', default: '1' },
    options: counts.map((value) => ({ value })),
    // A block or symbol has no grates to count.
    when: (props) => !isOfBlock(props),
  },
  heightField,
  amount('equivalent', 'wsd.object.equivalent', { default: 0.5, step: 0.5 }),
  amount('flow', 'wsd.object.flow', { unit: 'L/s', step: 0.1 }),
  amount('scale', 'word.scale', { default: 1, min: 0.01, max: 100, step: 0.1 }),
  rotateField,
  yesNo('flipLR', 'wsd.pipe.brokenPipeSymbol.flipLR'),
  yesNo('flipUD', 'wsd.pipe.brokenPipeSymbol.flipUD'),
  { ...yesNo('shelter', 'wsd.jl.shieldingLine'), when: (props) => !isOfBlock(props) },
]
export { fields as inletRows }

/** One open cell and one filled cell for each grate, in a row about the origin. */
export function grates(count: number): TemplateRecord[] {
  // Half the length of the row, as there are two cells to a grate: two grates run from -1000 to
  // 1000.
  const left = -count * CELL
  const cell = (i: number) => {
    const [x1, x2, y] = [left + i * CELL, left + (i + 1) * CELL, CELL / 2]
    const side = (from: Point, to: Point) => ({
      typeName: ObjectNameEnum.Line,
      ...{ x1: from.x, y1: from.y, x2: to.x, y2: to.y },
    })
    // In order round the cell, since each side joins a corner to the next and the last one closes
    // the loop.
    const corners = [
      { x: x2, y },
      { x: x2, y: -y },
      { x: x1, y: -y },
      { x: x1, y },
    ]
    return corners.map((corner, at) => side(corner, corners[(at + 1) % 4]))
  }
  // The outline goes in as JSON, as a list of loops with just this one in it.
  const filled = (loop: object[]) => ({
    ...{ typeName: ObjectNameEnum.Hatch, patternName: 'SOLID', solidFill: true, patternAngle: 0, patternScale: 100 },
    ...{ opacity: 0, pathGraphics: JSON.stringify([loop]) },
  })
  return Array.from({ length: count }, (_, i) => {
    // Even cells stay open and odd ones are filled, so they alternate along the whole row. Each
    // grate gives nine records: one hatch and eight lines.
    const [open, closed] = [cell(2 * i), cell(2 * i + 1)]
    return [filled(closed), ...open, ...closed]
  }).flat()
}

/** A gully in a street, as a row of grates or as a block. One pipe for rainwater may lead to it. */
export class DbRainwaterInlet extends withFields(DbBaseDevice<InletProps>) {
  static override readonly typeName: string = WaterType.RAINWATER_INLET
  static override readonly lineField = 'pipeIds'
  static override readonly refs: readonly RefPath[] = [
    ...lineRefs('pipeIds'),
    { path: 'customedProps.blockId', type: RefIdType.Extract },
  ]
  static override readonly defaultProps: object = {
    ...{ type: '1', equivalent: 0.5, flow: 0, elevation: 0, pipeLength: 0, scale: 1, angle: 0 },
    ...{ shelter: true, flipLR: false, flipUD: false, pipeIds: '' },
  }
  readonly fields = fields

  private get props(): InletProps {
    return this.customedProps
  }
  private get width(): number {
    return 2 * CELL * countOf(this.props)
  }

  /** The pipe ends somewhere in it. */
  override get reach(): number {
    // Half the row, scaled. The scale is negative in a mirrored inlet, hence the absolute value. A
    // block has no such measure, so its farthest box corner counts, or 0 if it has no extent.
    if (!isOfBlock(this.props)) return (this.width / 2) * Math.abs(this.attrs.sx)
    const box = this.bbox()
    return isDefaultBbox(box) ? 0 : Math.max(...bboxToPoints(box).map((corner) => distance(corner, this.position)))
  }
  override standsOn(line: ConnectionLine): boolean {
    const { type } = line.attrs.customedProps
    const ends = [line.axis.start, line.axis.end]
    // Only an end within reach counts; a pipe that merely passes over the inlet does not stand on
    // it.
    return String(type).includes(RAIN) && ends.some((end) => distance(end, this.position) <= this.reach)
  }
  /** From side to side, whatever way the pipe comes. */
  override gapOn(line: ConnectionLine): number {
    if (!this.props.shelter || isOfBlock(this.props)) return 0
    const { rotate, sx, sy } = this.attrs
    // Turned back by the rotation of the inlet, so that the sides of the row lie along the axes.
    const way = rotateVector(travelAt(line.axis, this.position), -toRadian(rotate))
    // Length of the line through the centre of the rectangle, bounded by whichever pair of sides
    // it meets first. For one unscaled grate that is 1000 along it, 500 across and about 707 at 45
    // degrees. Along an axis one quotient is infinite, and the other is taken.
    return Math.min(this.width * Math.abs(sx / way.x), CELL * Math.abs(sy / way.y))
  }

  override buildTemplateEntitiesAttributes(props: InletProps): TemplateRecord[] {
    const { blockId, symbolId } = props
    // A symbol goes before a block, and a block before the grates. If the block is no longer in
    // the drawing, nothing is drawn.
    if (symbolId) return [{ typeName: ObjectNameEnum.BlockReference, symbolId }]
    if (!blockId) return grates(countOf(props))
    return this._drawing.getObject(blockId) ? [{ typeName: ObjectNameEnum.BlockReference, extractId: blockId }] : []
  }
  override getGripPoints(): GripPoint[] {
    const { blockId, blockBasePointOffset } = this.props
    // A single grip, always as a new point and not the stored position itself.
    return [blockId && blockBasePointOffset ? add(this.position, blockBasePointOffset) : { ...this.position }]
  }
}

/**
 * Text that is no number, and zero, count as 1; anything above 100 is cut to 100.
 */
const countOf = ({ type }: InletProps): number => Math.min(100, Math.max(1, Math.round(Number(type)) || 1))
