import type { EntityAttrs } from '#database/core/objects/entity.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import type { Alignment } from './delta.ts'

export interface BaseTextAttrs extends EntityAttrs {
  position: Point
  /** 0 for texts that don't wrap. */
  width?: number
  alignment?: Alignment
  /** Which edge of the text stands at the position: 1 the lower one, 2 the middle, 3 the upper one. */
  verticalMode?: number
  textStyleId?: string
  /** Only in drawings from before there were text styles. */
  fontFamily?: string
  bigFontFileName?: string
  widthFactor?: number
  /** Radians. */
  oblique?: number
  lineSpacingFactor?: number
  lineSpacingStyle?: 'kAtLeast' | 'kExactly'
  backwards?: boolean
  upsideDown?: boolean
  dx?: number | string
  dy?: number | string
  firstFaceLeftGap?: number
  customedProps?: Record<string, any>
}

/** The corners of a text's box and the middles between them, in the drawing. `middlBottom` is spelled as callers do. */
export interface TextAreaPoints {
  leftBottom: Point
  leftTop: Point
  rightTop: Point
  rightBottom: Point
  leftMiddle: Point
  rightMiddle: Point
  middleMiddle: Point
  middleTop: Point
  middlBottom: Point
}

export type TextSearchResult = {
  canEdit: boolean
  objectId: string
  objectType: 'text' | 'annotations' | 'child' | 'table' | 'dimension'
  objectProps?: Record<string, unknown>
  text: string
  textId: string
  textBBox: Bbox
}
