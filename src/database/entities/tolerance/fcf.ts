/*
 * Draws a tolerance frame out of its record, the drawing and a dimension style. These meet in a
 * cached GeoFcf, from which the pieces, the outline, the effective scale and the lower left corner
 * are all read, so they agree with each other. Grips, transformations and format don't touch the
 * geometry: they put a new record in with replaceAttrs. The signs in the text may need fonts,
 * which are asked for each time the pieces are made.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint, SelectPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { GeoComparison } from '#geometry/curve/comparison.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { dimensionStyleOptions } from '../dimension/properties.ts'
import type { DbDimensionStyleInfo } from '../dimension/styleInfo.ts'
import { DbWithPieces } from '../dimension/withPieces.ts'
import { mirrors } from '../base/motions.ts'
import { styleOptions } from '../base/propertyRows.ts'
import type { DbPolygon } from '../polygon/polygon.ts'
import type { DbFontStore } from '../text/fontStore.ts'
import { signFonts } from './content.ts'
import { carriedFrame, type FcfAttrs, GeoFcf, RIGHT } from './geoFcf.ts'

/** A tolerance frame: how far the shape or the place of a part may differ, in framed cells. */
export class DbFcf extends DbWithPieces<FcfAttrs> {
  static override readonly typeName: string = ObjectNameEnum.FeatureControlFrame
  static override readonly drawingAttributeName: string = 'featureControlFrames'
  static override readonly refs: readonly RefPath[] = [
    { path: 'styleId', type: RefIdType.DimensionStyle },
    { path: 'textStyleId', type: RefIdType.TextStyle },
  ]

  override beforeSetAttrs(record: FcfAttrs): FcfAttrs {
    // Runs after the base class has had the record. GeoFcf and the transformations read text and
    // location without a check, so both must exist from here on; an empty text is kept as it is.
    const filled = super.beforeSetAttrs(record)
    filled.text ??= ''
    filled.location ??= { x: 0, y: 0 }
    return filled
  }

  // ----- content -----

  toGeoFcf(): GeoFcf {
    // A build creates and measures a text for each filled cell, so one result is kept for all the
    // readers.
    const known = this.getCache<GeoFcf>('geo')
    if (known) return known
    const style = this._drawing.getDimensionInfoById<DbDimensionStyleInfo>(this.attrs.styleId, this.typeName)
    return this.setCache('geo', new GeoFcf(this.attrs, this._drawing, style)) as GeoFcf
  }
  protected makePieces(): DbEntity[] {
    // The fonts are asked for first but not waited for: this layout uses what is there now.
    this.loadSigns()
    return this.toGeoFcf().entities
  }

  /** A new frame may have the first signs of the drawing. It is drawn again when they are there. */
  private loadSigns(): void {
    const fonts = this._drawing.fontStore as DbFontStore | undefined
    if (!fonts?.loadsByItself) return
    // A family that failed before is left out, or it would be asked for again at every build.
    for (const family of this.getTextFontSet())
      if (!fonts.has(family) && !fonts.errorLoadedFontSet.has(family)) void fonts.addFontFamily(family)
  }
  getTextFontSet(): Set<string> {
    return new Set(signFonts(this.attrs.text))
  }
  getDimStyleIdKey(): string {
    return 'styleId'
  }
  override checkUsingTextStyle(id: string): boolean {
    // Asks the pieces and not textStyleId, since the texts of the cells are what carries the
    // style.
    return this.entities().some((piece) => piece.checkUsingTextStyle(id))
  }

  /** The outline; nothing for a frame without content. */
  get polygon(): DbPolygon | undefined {
    const { outline } = this.toGeoFcf()
    if (!outline.length) return undefined
    // A new temporary polygon comes from each read, so keep it in a variable when it is needed
    // more than once.
    return this._drawing.createTempEntity<DbPolygon>(ObjectNameEnum.Polygon, { points: outline })
  }
  /** The whole frame stays free. */
  override getHatchGeo(): GeoCurve[] {
    return this.polygon?.getHatchGeo() ?? []
  }

  // ----- grips -----

  override getGripPoints(): GripPoint[] {
    const { x, y } = this.attrs.location
    return [{ x, y }]
  }
  override moveGripPointsAt(index: number, { x, y }: Point): void {
    // Only x and y are taken over, so nothing else on the passed point gets into the record. Other
    // indexes change nothing.
    if (index === 0) this.replaceAttrs({ ...this.attrs, location: { x, y } })
  }
  override updateStretchModel(points: SelectPoint[], offset: Point): void {
    // One caught point is enough to move the whole frame, as its size comes from its content and
    // can't be stretched.
    if (points.length) this.translate(offset)
  }

  // ----- transformations -----

  /** A mirrored frame begins at the other corner, so that it fills the mirrored place. */
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    const { location } = this.attrs
    const factor = Matrix.calcScaleValue(tf)
    const isMirrored = mirrors(tf)
    // Read before the record changes. Rows run down from location, so a mirrored frame must start
    // from its lower left. With a height of 10 at (0, 0), a mirror about the x axis takes (0, -10)
    // to (0, 10), and the rows again fill 10 down to 0.
    const { scale, lowerLeft } = this.toGeoFcf()
    // The effective scale is multiplied, not the stored one: a style scale of 2 and a factor of 3
    // give a dimScale of 6. At a factor of 1 dimScale isn't written, so a frame without its own
    // still takes that of its style.
    const next = {
      ...carriedFrame({ ...this.attrs, location: isMirrored ? lowerLeft : location }, tf),
      ...(Math.abs(factor - 1) > 1e-9 && { dimScale: scale * factor }),
    }
    this.replaceAttrs(next, skipChangedKeys)
  }

  // ----- comparing, painter and properties -----

  override checkSimilar(target: DbEntity, tf?: MatrixRecord, tol?: number): boolean {
    const [a, b] = [this.attrs, target.attrs as FcfAttrs]
    // An absent number counts as 0 here.
    const isNear = (m = 0, n = 0) => GeoComparison.numberEqual(m, n, tol)
    // A direction has no place, so the shift is taken out of the transform before directions are
    // compared.
    const turn = tf && { ...tf, tx: 0, ty: 0 }
    return (
      a.text === b.text &&
      isNear(a.textOffset, b.textOffset) &&
      isNear(a.fontSize, b.fontSize) &&
      GeoComparison.pointEqual(b.direction ?? RIGHT, a.direction ?? RIGHT, turn) &&
      GeoComparison.pointEqual(b.location, a.location, tf)
    )
  }

  override format(baseModel: DbEntity, options?: FormatOptions): void {
    super.format(baseModel, options)
    if (!isDbFcf(baseModel)) return
    const { styleId, textStyleId, dimScale } = baseModel.attrs
    // Absent values are copied too: a source without its own dimScale takes away the one here, and
    // the style's scale counts again.
    this.replaceAttrs({ ...this.attrs, styleId, textStyleId, dimScale })
  }

  override getProperty(): PropertyGroup[] {
    const styles = styleOptions(this._drawing.textStyles)
    const scale = 'noun.dimensionStyleManager.varianceGlobalScale'
    return [
      ...super.getProperty(),
      {
        groupIntlId: 'word.text',
        items: [{ name: 'textStyleId', intlId: 'word.textStyle', kind: 'select', options: styles, reload: true }],
      },
      {
        groupIntlId: 'noun.property.other',
        items: [
          {
            name: 'styleId',
            intlId: 'noun.dimensionStyle',
            kind: 'select',
            options: dimensionStyleOptions(this._drawing),
          },
        ],
      },
      {
        groupIntlId: 'noun.dimensionStyleManager.adjustment',
        items: [{ name: 'dimScale', intlId: scale, kind: 'number', reload: true }],
      },
    ]
  }
  override getPropertyByKey(key: string): unknown {
    const drawing = this._drawing
    // Shows the scale in effect, which may come from the style, or is 1 when neither gives one.
    if (key === 'dimScale') return this.toGeoFcf().scale
    // An id that is absent or finds no style shows as the standard text style.
    if (key === 'textStyleId')
      return drawing.getTextStyleById(this.attrs.textStyleId)?.selId ?? drawing.getStandardTextStyleId()
    return super.getPropertyByKey(key)
  }
}

export const isDbFcf = (object: unknown): object is DbFcf => object instanceof DbFcf
