/*
 * Holds what differs between the three kinds of array: the attributes each starts with, and the
 * options that change them while the preview is shown. The starting values are measured from the
 * sources, so the first preview has a sensible spacing at any scale. An option returns either a
 * question or a set of changes, and it also works out the attributes that depend on the answer, so
 * that number, spacing and angle keep fitting together.
 */
import { isFullCircle, itemAngleIn, turns } from '#database/entities/array/arrayData.ts'
import type { PolarArrayAttrs } from '#database/entities/array/polarArray.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'
import { getPathArrayItemsByPathEntityAndItemSpacing as itemsThatFit } from '#database/entities/array/measure.ts'
import { walkAlong } from '#database/entities/array/walk.ts'
import type { DbCurve } from '#database/entities/base/curve.ts'
import { writeCurve } from '#database/entities/base/curveJson.ts'
import { toDegree, toRadian } from '#geometry/base/angle.ts'
import { centerPos, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { type ArrayContext, askCount, askLength, type Option, rowsOption } from './questions.ts'

export type ArrayType = 'rect' | 'polar' | 'path'

/**
 * The keys are also the values that the command accepts as its subType.
 */
export const typeNames: Readonly<Record<ArrayType, string>> = {
  rect: ObjectNameEnum.RectArray,
  polar: ObjectNameEnum.PolarArray,
  path: ObjectNameEnum.PathArray,
}

/** Space between items, as a share of their size. */
const GAP = 1.5

function sizeOf(models: readonly DbEntity[], fallback: number): { width: number; height: number } {
  const { minX, minY, maxX, maxY } = mergeBboxArray(models.map((model) => model.bbox()))
  const [width, height] = [maxX - minX, maxY - minY]
  // A level line has no height, a point no size at all.
  const least = Math.max(width, height) || fallback
  return { width: (width || least) * GAP, height: (height || least) * GAP }
}

export function rectAttrs(models: readonly DbEntity[], rotate: number, fallback: number): EntityAttrs {
  const { minX, minY } = mergeBboxArray(models.map((model) => model.bbox()))
  const { width, height } = sizeOf(models, fallback)
  // The base is the corner with the least x and y. Sources of 20 by 20 get a spacing of 30 both
  // ways.
  return {
    base: { x: minX, y: minY },
    rows: 3,
    cols: 4,
    rowSpacing: height,
    colSpacing: width,
    axisAngle: Math.PI / 2,
    rotate,
  }
}

/**
 * Starts as a full circle, six times 60 degrees. The items turn about `center`, while `base` is
 * the middle of the sources. Sources without any size get a row spacing of 1 * 1.5.
 */
export const polarAttrs = (models: readonly DbEntity[], center: Point): EntityAttrs => ({
  base: centerPos(mergeBboxArray(models.map((model) => model.bbox()))),
  center,
  items: 6,
  itemAngle: Math.PI / 3,
  rows: 1,
  rowSpacing: sizeOf(models, 1).height,
})

/** From the end of the path that is nearer to what is repeated. */
export function pathAttrs(models: readonly DbEntity[], path: DbCurve, fallback: number): EntityAttrs {
  const sources = centerPos(mergeBboxArray(models.map((model) => model.bbox())))
  // A closed path has no end to choose, so it is followed in its own direction.
  const ends = path.closed() ? [] : path.getEndPoints()
  // For a path from 100,300 to 400,300 and sources around 110,110, the first end is about 190 away
  // and the last about 347, so the direction stays.
  const negative = ends.length > 1 && distance(sources, ends[ends.length - 1]) < distance(sources, ends[0])
  const { width, height } = sizeOf(models, fallback)
  const itemSpacing = Math.max(width, height)
  // The base is the point where the walk starts, not a point of the sources. They keep their
  // offset from the path, and the first item stays in their place.
  return {
    base: walkAlong(path, sources, negative).at(0).point,
    pathEntity: writeCurve(path, 'typeName'),
    associateId: path.selId,
    itemSpacing,
    items: itemsThatFit(path, itemSpacing),
    rows: 1,
    rowSpacing: height,
    negative,
    method: 'equalDistance',
  }
}

// ----- what can be changed while the array is seen -----

const rectOptions = (context: ArrayContext): Option[] => [
  {
    intlId: 'word.columns',
    letters: 'C',
    ask: () => ({
      ...askCount(context, context.text('cmd.specify.A', { A: 'cmd.array.columns' }), 'cols'),
      // Gets the attributes after the answer; a single column has no next one to be distant from.
      next: ({ cols }) =>
        cols > 1
          ? askLength(context, context.text('cmd.specify.A', { A: 'cmd.array.columnSpacing' }), 'colSpacing')
          : undefined,
    }),
  },
  rowsOption(context),
]

function polarOptions(context: ArrayContext): Option[] {
  const { attrs } = context
  // The angle that all items cover together, fixed before any answer. A new number of items is
  // spread over it: six at 60 degrees become four at 90.
  const fillAngle = attrs.itemAngle * turns(attrs.items, isFullCircle(attrs as PolarArrayAttrs))
  const askAngle = (what: string, angle: number, take: (radians: number) => EntityAttrs) => ({
    kind: 'text' as const,
    prompt: context.text('cmd.specify.A', { A: what }),
    shown: context.showAngle(toDegree(angle)),
    take: (text: string) => {
      const degrees = context.readAngle(text)
      // Zero is refused along with unreadable text, since it would put all items on top of each
      // other.
      return Number.isFinite(degrees) && degrees ? take(toRadian(degrees)) : undefined
    },
  })
  return [
    {
      intlId: 'noun.array.items',
      letters: 'I',
      ask: () =>
        askCount(context, context.text('cmd.array.setItemsNumberOfArray'), 'items', (items) => ({
          itemAngle: itemAngleIn(fillAngle, items),
        })),
    },
    {
      intlId: 'cmd.array.between',
      letters: 'A',
      // Changes the step alone. The number of items stays, so the angle they cover grows or
      // shrinks with it.
      ask: () => askAngle('cmd.array.angleBetween', attrs.itemAngle, (itemAngle) => ({ itemAngle })),
    },
    {
      intlId: 'cmd.array.fill',
      letters: 'F',
      // The reverse of the option above: the covered angle is given, and the step follows from it
      // and the present number.
      ask: () =>
        askAngle('cmd.array.fillAngle', fillAngle, (angle) => ({
          itemAngle: itemAngleIn(angle, attrs.items),
        })),
    },
    rowsOption(context),
    {
      intlId: 'noun.array.rotateItems',
      letters: 'ROT',
      // The jig reads the stored answer under this same key when it first shows a polar array, so
      // the two must agree.
      ask: () => ({
        key: 'ROT',
        prompt: context.text('cmd.array.whetherToRotateItemOfArray'),
        take: (rotateItems: boolean) => ({ rotateItems }),
      }),
    },
  ]
}

export interface PathContext extends ArrayContext {
  readonly path: DbCurve
  /** The sources as seen from another point, which the path takes along. */
  dataFrom(base: Point): EntityAttrs
}

function pathOptions(context: PathContext): Option[] {
  const { attrs, path } = context
  // An open path has one gap less than items, a closed one as many. A length of 300 and four items
  // give 100 when open and 75 when closed. The lower limit of 1 keeps a single item from dividing
  // by zero.
  const divided = (items: number) => ({
    items,
    itemSpacing: path.getLength() / (path.closed() ? items : Math.max(items - 1, 1)),
  })
  // The method decides which of the two values is asked for; the other is always worked out from
  // the length of the path.
  const askItems = () =>
    attrs.method === 'equalNum'
      ? askCount(context, context.text('cmd.array.setItemsNumberOfArray'), 'items', divided)
      : askLength(context, context.text('cmd.array.specifyItemsDistanceOfArray'), 'itemSpacing', (itemSpacing) => ({
          items: itemsThatFit(path, itemSpacing),
        }))
  return [
    {
      intlId: 'cmd.array.basePoint',
      letters: 'B',
      ask: () => ({
        kind: 'point',
        prompt: context.text('cmd.specify.A', { A: 'noun.point.base' }),
        shown: context.text('tips.pathCurveEndPoint'),
        // Only the data is replaced and `base` stays on the path, so the picked point of the
        // sources is what lands there.
        take: (point: Point) => context.dataFrom(point),
      }),
    },
    { intlId: 'noun.array.items', letters: 'I', ask: askItems },
    attrs.method === 'equalNum'
      ? { intlId: 'cmd.array.measure', letters: 'M', ask: () => ({ method: 'equalDistance' }) }
      : {
          intlId: 'cmd.array.divide',
          letters: 'D',
          // Keeps the number and stretches the spacing to fill the path. Switching back to
          // measuring changes only the method, so nothing moves until a distance is given.
          ask: () => ({ method: 'equalNum', ...divided(attrs.items) }),
        },
    rowsOption(context),
    {
      intlId: 'noun.array.alignItem',
      letters: 'AL',
      ask: () => ({
        key: 'Align',
        prompt: context.text('cmd.array.whetherToAlignTheItem'),
        take: (alignItem: boolean) => ({ alignItem }),
      }),
    },
  ]
}

/**
 * The last case reads the path at once, so the options of a path array can be built only after a
 * path has been chosen.
 */
export const optionsOf = (type: ArrayType, context: PathContext): Option[] =>
  type === 'rect' ? rectOptions(context) : type === 'polar' ? polarOptions(context) : pathOptions(context)
