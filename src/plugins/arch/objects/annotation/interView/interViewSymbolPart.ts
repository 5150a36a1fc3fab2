/*
 * Builds the symbol of an interior view as a list of plain template records: a circle, a solid
 * pointer that shows the direction, and one or two numbers. The class hands its parameters to
 * interViewRecords, which turns paper sizes into drawing units, asks indexCircle where the numbers
 * go and adds the pointer. Nothing is kept between calls, so the records depend on the given
 * parameters alone.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { polar } from '#geometry/base/vec.ts'
import { RIGHT } from '#plugins/shared/leaders/levelTail.ts'
import { DbSymbolWithTexts } from '../../../shared/annotation/symbolWithTexts.ts'
import { archTextRecord } from '../../../shared/annotation/writings.ts'
import { getLayerAttrsByType, LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchType } from '../../../shared/names.ts'
import { indexCircle } from '../indexCircle/indexCircle.ts'

export interface InterViewProps {
  drawingRatio: number
  drawingRotate: number
  elevationNumber: string
  /** On paper. */
  diameter: number
  /**
   * May be absent: defaultProps sets none, and the value is handed to the text records as it is.
   */
  textStyleId?: string
  centerPoint: Point
  /** Where one looks, in degrees. */
  hatchAngle: number
  /** Relative to the room that a text has. */
  textHeightRatio: number
  /**
   * Switches three things together: the dividing line, the second number and the halved text
   * height.
   */
  useIndexImageNumber: boolean
  imageNumContent: string
  textColor: string
}

/** The parameters that its texts show. */
export interface ViewWritings {
  /**
   * Holds the name of a parameter and not its value, so that a text record can be tied to what it
   * shows.
   */
  number: string
  image: string
}

/** The solid corner of the square around the circle that shows where one looks. */
function pointer(center: Point, radius: number, hatchAngle: number): TemplateRecord {
  // Turns are in degrees from the viewing direction; the reach is the radius unless another is
  // given.
  const at = (turn: number, reach = radius) => polar(center, reach, toRadian(hatchAngle + turn))
  const far = radius * Math.SQRT2
  // With radius 500 around the origin and hatchAngle 90 these are (500, 0), (707, 0), (0, 707),
  // (-707, 0) and (-500, 0). The factor of the square root of 2 makes the two slanted sides touch
  // the circle.
  const points = [at(-90), at(-90, far), at(0, far), at(90, far), at(90)]
  // Five points give four sides; after the slice, index i is the point before the current one.
  const sides = points.slice(1).map(({ x: x2, y: y2 }, i) => {
    const { x: x1, y: y1 } = points[i]
    return { type: 'line', typeName: ObjectNameEnum.Line, x1, y1, x2, y2 }
  })
  // The arc joins the first and last points, which lie opposite each other, and so closes the
  // outline along the circle.
  const round = { start: points[0], end: points[4], radius, isLargeArc: false, isSweep: false }
  const pathGraphics = JSON.stringify([[...sides, { type: 'arc', typeName: ObjectNameEnum.Arc, ...round }]])
  return { typeName: ObjectNameEnum.Hatch, patternName: 'SOLID', solidFill: true, lineWeight: 0, pathGraphics }
}

export function interViewRecords(props: InterViewProps, writings: ViewWritings): TemplateRecord[] {
  const { centerPoint: center, drawingRatio, diameter, useIndexImageNumber: hasImage, drawingRotate } = props
  // The diameter is on paper: 10 at a ratio of 100 gives a radius of 500 in the drawing.
  const radius = (diameter * drawingRatio) / 2
  const left = { x: center.x - radius, y: center.y }
  // The numbers are laid out for a circle that begins at the leftmost point, with a tail of no
  // length to the right. The layout angle stays 0 here, since drawingRotate only turns the texts.
  const { serial, sheet } = indexCircle({ turn: left, length: 0, side: RIGHT, layout: 0 }, radius, hasImage)
  // Two numbers share the height that one has.
  const fontSize = (diameter * props.textHeightRatio) / (hasImage ? 2 : 1)
  // The font size stays on paper and travels with drawingRatio. A diameter of 10 and a ratio of
  // 0.6 give 6 for one number and 3 for each of two.
  const text = (writing: string, content: string, place: typeof serial) =>
    archTextRecord(
      { writing, content, fontSize, drawingRatio, color: props.textColor, textStyleId: props.textStyleId },
      { ...place, rotate: drawingRotate },
    )
  const line = { typeName: ObjectNameEnum.Line, x1: left.x, y1: left.y, x2: center.x + radius, y2: center.y }
  return [
    { typeName: ObjectNameEnum.Circle, cx: center.x, cy: center.y, radius },
    ...(hasImage ? [line] : []),
    pointer(center, radius, props.hatchAngle),
    text(writings.number, props.elevationNumber, serial),
    ...(hasImage ? [text(writings.image, props.imageNumContent, sheet)] : []),
  ]
}

/** A circle that says where one looks, and under which number the view is drawn. */
export class DbInterViewSymbolPart extends DbSymbolWithTexts<InterViewProps> {
  static override readonly typeName: string = ArchType.INTER_VIEW_SYMBOL_PART
  static override readonly defaultProps = {
    ...{ drawingRatio: 100, drawingRotate: 0, elevationNumber: '1', diameter: 10, centerPoint: { x: 0, y: 0 } },
    ...{ hatchAngle: 90, textHeightRatio: 0.6, useIndexImageNumber: false, imageNumContent: 'A01', textColor: '7' },
  }
  /**
   * These names must match the ones that buildTemplateEntitiesAttributes passes on as writings.
   */
  static override readonly writings = [{ content: 'elevationNumber' }, { content: 'imageNumContent' }]
  /**
   * The numbers themselves, the direction and the switch for the second number are not looks.
   */
  static override readonly looks = ['diameter', 'textStyleId', 'textHeightRatio', 'textColor']
  static override readonly refs: readonly RefPath[] = [
    ...DbSymbolWithTexts.refs,
    { path: 'customedProps.textStyleId', type: RefIdType.TextStyle },
  ]

  override getDefaultLayer() {
    return getLayerAttrsByType(LayerTranslateKeyEnum.SYMBOL, this._drawing)
  }
  override buildTemplateEntitiesAttributes(props: InterViewProps): TemplateRecord[] {
    return interViewRecords(props, { number: 'elevationNumber', image: 'imageNumContent' })
  }
}
