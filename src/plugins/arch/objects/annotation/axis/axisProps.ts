import { objectReplaceForRead } from '#common/objects.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'

/**
 * What is stored of a row of axis numbers. Each end of the row has three lists of one length; entries at the same place
 * belong to the same axis.
 */

/** Opacity of a slot that keeps its place in the lists and shows nothing. */
export const EMPTY_SLOT = 100

export interface AxisStart {
  /** Its own place in the list. */
  indexName: number
  /** Where the leader begins: at the end of the axis. */
  start: Point
  opacity?: number
  /** Of an additional axis: the main one that it is numbered from, and its signed count from there. */
  additionIndex?: [number, number]
  /** Names of the axis. */
  on?: string[]
}

export interface AxisBubble {
  /** On paper. */
  diameter: number
  drawingRatio: number
  /** Height of the number relative to the diameter. */
  factor: number
  /** The centre. It leaves the end of the leader when the bubble steps aside. */
  position: Point
  end: Point
  tag: string
  multiTexts: number[]
  scaleHeight?: number
  scaleText?: string
  scaleVisble?: boolean
}

/** The record of a text. */
export interface AxisNumber {
  delta: string
  fontSize: number
  position: Point
  alignment?: string
  verticalMode?: number
  rotate?: number
  color?: string
  fontFamily?: string
  textStyleId?: string
  widthFactor?: number
  [attribute: string]: unknown
}

export interface AxisDimensionProps {
  drawingRatio: number
  /** On paper. */
  radius: number
  leftLength: number
  rightLength: number
  lefts: AxisStart[]
  lIndexNames: AxisBubble[]
  lMultiTexts: AxisNumber[]
  rights?: AxisStart[]
  rIndexNames?: AxisBubble[]
  rMultiTexts?: AxisNumber[]
  /** Bubbles that stepped aside are tied to their leader. */
  hasLine?: boolean
  circleWriting?: number
  textFontSizeCoefficient?: number
  hideText?: boolean
  isMultiple?: boolean
  bilateral?: boolean
  multipleRule?: string
}

/** How numbers fill their bubbles. Stored. */
export const CircleWriting = { NARROWED: 0, WIDE: 1, STANDARD: 2, LARGE: 3 } as const
export const DEFAULT_COEFFICIENT = 0.7

const place = { x: 18_686, y: 1366 }
const defaults: AxisDimensionProps = {
  drawingRatio: 100,
  radius: 4,
  leftLength: 10,
  rightLength: 40,
  lefts: [{ indexName: 0, start: { x: 18_286, y: 1366 } }],
  lIndexNames: [
    {
      diameter: 8,
      drawingRatio: 100,
      factor: 0.7,
      position: place,
      end: place,
      tag: '1',
      multiTexts: [0],
      scaleHeight: 3.5,
      scaleText: '1:100',
      scaleVisble: false,
    },
  ],
  lMultiTexts: [
    {
      alignment: 'middle',
      color: '#FFFFFF',
      delta: deltaOf('1'),
      fontFamily: 'Verdana',
      fontSize: 560,
      lineSpacingFactor: 1,
      position: place,
      rotate: 0,
      verticalMode: 2,
      width: 0,
      widthFactor: 1,
    },
  ],
}

/** The first bubble of a row lends what its record lacks from the usual one, and an empty row has that. */
export const wholeProps = (given: Partial<AxisDimensionProps> = {}): AxisDimensionProps =>
  objectReplaceForRead(structuredClone(defaults), given)
