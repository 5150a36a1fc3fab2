/*
 * Draws an elevation mark from its attributes and works out the complete record of a new one.
 * Shapes come from the layout functions in paper lengths, in the mark's own frame, and pass
 * through toDrawing before an entity is made of them. For a new mark, buildAttrs turns rows into
 * two strings, measures them as temporary texts, and lets the widths decide how long the text line
 * is and where both nested texts stand.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { midPoint } from '#geometry/base/vec.ts'
import { GeoSymbolDimension } from '../../../shared/annotation/geoSymbolDimension.ts'
import { type ArchTextRecord, archTextRecord } from '../../../shared/annotation/writings.ts'
import type { DbArchText } from '../../../shared/texts/archText.ts'
import { hangOf } from '../../../shared/texts/layout.ts'
import { ELEVATION_TYPE, type ElevationAttrs, hasTextLine } from './elevationProps.ts'
import * as layout from './layout.ts'
import { contentsOf, type ElevationRow, getElevationData, updatePositionOffSet } from './values.ts'

/** The symbol of an elevation mark, and what its command needs to make one. */
export class GeoElevationDimension extends GeoSymbolDimension<ElevationAttrs> {
  static readonly updatePositionOffSet = updatePositionOffSet
  static readonly getElevationData = getElevationData
  static getElevationAndFLoor(attrs: ElevationAttrs, rows: readonly ElevationRow[]) {
    return contentsOf(attrs, rows)
  }

  private line([start, end]: readonly [Point, Point]): DbEntity {
    return this.createLineModel(layout.toDrawing(this.attrs, start), layout.toDrawing(this.attrs, end))
  }
  /**
   * The outline is written as given, so it must be closed and already in drawing coordinates. The
   * outer array makes it the single loop of the hatch.
   */
  private filled(outline: object[]): DbEntity {
    return this.make(ObjectNameEnum.Hatch, {
      patternName: 'SOLID',
      solidFill: true,
      patternAngle: 0,
      patternScale: 1,
      pathGraphics: JSON.stringify([outline]),
    })
  }

  private get outline(): DbEntity[] {
    const [left, right, tip] = layout.triangle(this.attrs)
    return [this.line([left, right]), this.line([left, tip]), this.line([right, tip])]
  }
  private get solidTriangle(): DbEntity {
    const corners = layout.triangle(this.attrs).map((point) => layout.toDrawing(this.attrs, point))
    return this.filled(
      corners.map(({ x: x1, y: y1 }, i) => {
        // The remainder closes the loop: for the last of three corners, (2 + 1) % 3 is 0, the
        // first one.
        const { x: x2, y: y2 } = corners[(i + 1) % corners.length]
        return { typeName: ObjectNameEnum.Line, x1, y1, x2, y2 }
      }),
    )
  }

  /** The upper edge of the triangle first. */
  override get entities(): DbEntity[] {
    const { attrs } = this
    const { type, position, drawingRatio } = attrs
    const { radius, reach } = layout.sizesOf(attrs)
    if (type === ELEVATION_TYPE.DOT) {
      // The centre is the base point itself, so only the radius needs scaling: 0.75 on paper at a
      // ratio of 100 is 75 in the drawing.
      const circle = { typeName: ObjectNameEnum.Circle, cx: position.x, cy: position.y, radius: radius * drawingRatio }
      return [this.filled([circle])]
    }
    if (type === ELEVATION_TYPE.CROSS)
      return [
        this.createPolylineModel(
          layout.crossOutline(reach).map((point) => layout.toDrawing(attrs, point)),
          true,
        ),
      ]
    // The solid flag brings marks of other types here too, and they are filled; only the hollow
    // triangle keeps a bare outline.
    if (!hasTextLine(attrs))
      return [...this.outline, ...(type === ELEVATION_TYPE.TRIANGLE_HOLLOW ? [] : [this.solidTriangle])]
    return [
      ...this.outline,
      ...(layout.hasBaseLine(attrs) ? [this.line(layout.baseLine(attrs))] : []),
      ...(layout.hasLead(attrs) ? [this.line(layout.leadLine(attrs))] : []),
      this.line(layout.textLine(attrs)),
    ]
  }

  /** By which the user chooses on which side the texts are. */
  getDirectionPoint(): Point {
    const { attrs } = this
    const { type, position, drawingRatio } = attrs
    const { radius, reach } = layout.sizesOf(attrs)
    if (type === ELEVATION_TYPE.DOT) return { x: position.x, y: position.y + radius * drawingRatio }
    // The first two points bound the upper arm, so their middle is its top: (0, 1.25) at a symbol
    // scale of 1.
    const [first, second] = layout.crossOutline(reach)
    const own = type === ELEVATION_TYPE.CROSS ? midPoint(first, second) : layout.triangle(attrs)[1]
    return layout.toDrawing(attrs, own)
  }

  // ----- texts -----

  private textRecord(content: string): ArchTextRecord {
    const { fontSize, drawingRatio, textStyleId, drawingRotate: rotate, position } = this.attrs
    return archTextRecord({ content, fontSize, drawingRatio, textStyleId }, { position, rotate, verticalMode: 1 })
  }
  private measured(content: string): { width: number; hang: number } {
    const text = this.drawing.createTempEntity<DbArchText>('archText', this.textRecord(content)).getTextModel()
    const { drawingRatio } = this.attrs
    // Texts are measured in drawing units, while the layout expects paper lengths: a width of 1400
    // at a ratio of 100 becomes 14.
    return { width: text.width / drawingRatio, hang: hangOf(text) / drawingRatio }
  }
  /** Names of storeys go down as far as their brackets reach, so that all figures stand on one level. */
  textSizes(): layout.TextSizes {
    const { elevationContent, floorContent, wholeContent } = this.attrs
    const elevation = this.measured(wholeContent ?? elevationContent)
    // A whole text already contains the storeys, so no extra width is reserved for them. The trim
    // matters because contentsOf writes a space for a storey without a name.
    if (typeof wholeContent === 'string' || !floorContent.trim())
      return { elevation: elevation.width, floor: 0, drop: 0 }
    const floor = this.measured(floorContent)
    return { elevation: elevation.width, floor: floor.width, drop: floor.hang - elevation.hang }
  }

  /** The record of a mark that shows these rows, the highest storey first. */
  buildAttrs(rows: readonly ElevationRow[]): ElevationAttrs {
    const { elevation, floor } = contentsOf(this.attrs, rows)
    const attrs = { ...this.attrs, elevationContent: elevation, floorContent: floor }
    // Only the elevations count here: a width of 14 at a symbol scale of 1 gives 14 + 3 = 17.
    const textLineDist = layout.usualReach(attrs, this.measured(elevation).width)
    // A second instance is needed because textSizes reads the contents from its own attributes,
    // and those of this one are still the old ones.
    const built = new GeoElevationDimension({ ...attrs, textLineDist }, this.drawing)
    const places = layout.textPlaces(built.attrs, built.textSizes())
    // The order must match that of textPlaces: elevations first, storeys second.
    const nestedEntities = [elevation, floor].map((content, i) => {
      const { position, rotate, ...anchor } = places[i]
      const record = built.textRecord(content)
      // The anchor is spread last, so that its alignment and vertical mode win over those that
      // textRecord has set.
      return { ...record, position, rotate, customedProps: { ...record.customedProps, ...anchor } }
    })
    return { ...built.attrs, nestedEntities }
  }
}
