/*
 * Draws the title of a drawing with an optional scale beside it and one or two lines below. The
 * attributes are the single source: textPlaces turns them into two places, the base class lays out
 * the texts there, and makePieces adds the lines measured from the frames of those texts. Wherever
 * two texts are handled, the title comes first and the scale second, and this order has to hold.
 * Moves, grips and checked palette values compute new attributes and hand them to write, which
 * replaces the whole record. Sizes are given on paper and become lengths in the drawing when
 * multiplied by drawingRatio.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { EditEntityAttrs } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { mirrors, similarityOf } from '#database/entities/base/motions.ts'
import { lengthItem, sizeItem, styleOptions } from '#database/entities/base/propertyRows.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { toDegree, toRadian, unitAt } from '#geometry/base/angle.ts'
import { centerPos } from '#geometry/base/bboxMath.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import {
  add,
  along,
  copyPoint,
  dot,
  midPoint,
  mul,
  rotateAbout,
  rotateVector,
  sub,
  transform,
} from '#geometry/base/vec.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import type { TextPlace } from '#plugins/shared/leaders/textPlaces.ts'
import { DbDimensionWithArchText } from '../../../shared/annotation/archTextDimension.ts'
import type { SymbolDimensionAttrs } from '../../../shared/annotation/symbolDimension.ts'
import { hangOf } from '../../../shared/texts/layout.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'

export interface GraphAttrs extends SymbolDimensionAttrs {
  /** The lower left corner of the title. */
  position: Point
  /**
   * The title itself; its style id may be missing, and the palette then shows the standard text
   * style.
   */
  graphText: string
  graphTextStyleId?: string
  /** On paper. */
  graphHeight: number
  /**
   * Free text such as 1:100. It is only written and never read as a number, so it does not follow
   * drawingRatio.
   */
  scaleText: string
  scaleTextStyleId?: string
  scaleHeight: number
  /**
   * Hides the scale without dropping its text: two places are still computed, but shownTexts
   * passes on the title alone.
   */
  scaleVisible: boolean
  /**
   * With 'traditional' a thick and a thin line run below all that is shown; with 'national' a
   * single thick line runs below the title alone.
   */
  type: 'traditional' | 'national'
  /** From the title to the scale, relative to the height of the title. */
  factor: number
}

/**
 * Shared by both places, so that title and scale hang on their points in the same way and hangOf
 * can be compared between them.
 */
const look = { alignment: 'start', verticalMode: 1 } as const
/**
 * What the edit panel may read and write. Position, factor and rotation are left out, so the panel
 * cannot change them.
 */
const panelKeys = [
  ...['graphText', 'graphTextStyleId', 'graphHeight', 'scaleText', 'scaleTextStyleId', 'scaleHeight'],
  ...['type', 'scaleVisible'],
]

/** Relative to the height of the title: from the letters to the lines, from one line to the other, and how thick. */
const LINE_AWAY = 0.25
/**
 * Added to LINE_AWAY, so the thin line lies 0.45 title heights below the letters.
 */
const LINES_APART = 0.2
/**
 * Width of the thick line only; the other one gets width 0.
 */
const THICK = 0.1

/** The title of a drawing on the sheet, with its scale. */
export class DbGraphDimension extends DbDimensionWithArchText<GraphAttrs> {
  static override readonly typeName: string = ArchObjectNameEnum.GraphDimension
  static override readonly points = ['position']
  static override readonly layerKey = LayerTranslateKeyEnum.SYMBOL
  static override readonly defaultAttrs = {
    ...{ position: { x: 0, y: 0 }, graphText: '', graphHeight: 7, scaleText: '1:100', scaleHeight: 5 },
    ...{ scaleVisible: true, type: 'traditional', factor: 0.6 },
  }
  static override readonly sizes = ['graphHeight', 'scaleHeight']
  static override readonly looks = ['factor', 'type', 'scaleVisible', 'drawingRotate']
  /**
   * The order matters: index 0 is taken for the title and index 1 for the scale throughout the
   * class.
   */
  static override readonly writings = [
    { content: 'graphText', fontSize: 'graphHeight', textStyleId: 'graphTextStyleId' },
    { content: 'scaleText', fontSize: 'scaleHeight', textStyleId: 'scaleTextStyleId' },
  ]
  /**
   * Both style ids are references to text styles, kept in addition to those of the base class.
   */
  static override readonly refs: readonly RefPath[] = [
    ...DbDimensionWithArchText.refs,
    { path: 'graphTextStyleId', type: RefIdType.TextStyle },
    { path: 'scaleTextStyleId', type: RefIdType.TextStyle },
  ]

  /** Records of commands place the texts alone. */
  override beforeSetAttrs(record: GraphAttrs): GraphAttrs {
    // Texts without customedProps are skipped, so the first one left counts as the title and the
    // next as the scale.
    const [title, scale] = (record.nestedEntities ?? []).filter((text) => text?.customedProps)
    if (title) {
      // Values already in the record win, since ??= fills only what is null or undefined. Without
      // a second text scaleText stays as it was.
      record.position ??= copyPoint(title.position)
      record.graphText ??= title.customedProps.content
      record.scaleText ??= scale?.customedProps.content
    }
    return super.beforeSetAttrs(record)
  }

  // ----- content -----

  private get way(): Point {
    // Unit vector along the writing. Widths and drags are projected on it, so they hold at any
    // rotation.
    return unitAt(toRadian(this.attrs.drawingRotate))
  }
  private frames() {
    return this.getMultiTexts().map((text) => text.getTextAreaAroundPoints())
  }
  /** Of all that is written, along the title. */
  getWidth(): number {
    // A hidden scale must not count, hence the slice. The distance between the outer corners is
    // projected on the direction of the title, and without texts the width is 0.
    const shown = this.attrs.scaleVisible ? this.frames() : this.frames().slice(0, 1)
    return shown.length ? dot(sub(shown[shown.length - 1].rightBottom, shown[0].leftBottom), this.way) : 0
  }
  protected override textPlaces(): TextPlace[] {
    const { position, drawingRotate: rotate, drawingRatio, graphHeight, factor } = this.attrs
    const [title, scale] = this.getMultiTexts()
    // The gap is measured from the right end of the title and grows with its height: at ratio 100,
    // height 7 and factor 0.6 the scale begins 420 beyond it. Before there is a title its width
    // counts as 0.
    const away = (title?.width ?? 0) + drawingRatio * graphHeight * factor
    // Title and scale usually differ in height, so the scale is shifted by the difference of their
    // hangs. The shift is made in the level frame and turned together with the gap below.
    const higher = title && scale ? hangOf(title) - hangOf(scale) : 0
    const beside = add(position, rotateVector({ x: away, y: higher }, toRadian(rotate)))
    return [
      { position, rotate, ...look },
      { position: beside, rotate, ...look },
    ]
  }

  /** Below everything that is written, or below the title alone. */
  private underlines(texts: readonly DbEntity[]): DbEntity[] {
    const { graphHeight, drawingRatio, type } = this.attrs
    // Lines are measured from laid out texts, so without a title there is nothing to measure and
    // no line.
    const [title, scale] = this.frames()
    if (!title) return []
    // Height of the title in the drawing. For 7 on paper at ratio 100 it is 700: the thick line
    // lies 175 below the letters and is 70 wide, the thin one lies 315 below.
    const size = graphHeight * drawingRatio
    // Decides where the lines end. The count of texts handed in tells whether the scale is shown,
    // as the frames do not.
    const last = type === 'national' || texts.length < 2 || !scale ? title : scale
    const length = dot(sub(last.rightBottom, title.leftBottom), this.way)
    // The direction of the title turned a quarter clockwise: (1, 0) gives (0, -1).
    const down = { x: this.way.y, y: -this.way.x }
    const line = (away: number, width: number) => {
      // Both lines start below the left corner of the title, moved by a multiple of its height.
      const start = along(title.leftBottom, down, away * size)
      const { dataArray } = GeoPolyline.fromPoints([start, along(start, this.way, length)], false)
      // Each piece carries its own width at both ends, so all of them are set alike.
      for (const piece of dataArray) Object.assign(piece, { startWidth: width, endWidth: width })
      return this._drawing.createTempEntity(ObjectNameEnum.PolylinePlus, { dataArray, closed: false })
    }
    const thick = line(LINE_AWAY, THICK * size)
    return type === 'national' ? [thick] : [thick, line(LINE_AWAY + LINES_APART, 0)]
  }
  protected override makePieces(): DbEntity[] {
    const texts = this.shownTexts()
    // With no texts there are no lines either, so nothing is drawn.
    return texts.length ? [...texts, ...this.underlines(texts)] : []
  }
  private shownTexts(): DbEntity[] {
    return this.childEntities().slice(0, this.attrs.scaleVisible ? 2 : 1)
  }
  override getEditTexts(): DbEntity[] {
    // Cut to the same number as the shown texts, so a hidden scale cannot be picked for editing.
    return super.getEditTexts().slice(0, this.shownTexts().length)
  }

  // ----- moving: the middle goes along, and the writing stays level -----

  private write(changes: Partial<GraphAttrs>, skipChangedKeys?: boolean): void {
    // Merges the changes into a full set of attributes, since replaceAttrs is given the whole
    // record and not a part.
    this.replaceAttrs({ ...this.attrs, ...changes }, skipChangedKeys)
  }
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    // Taken before anything changes, because the offset from the middle to the position belongs to
    // the old state.
    const center = centerPos(this.bbox())
    const { position, graphHeight, scaleHeight } = this.attrs
    const { factor = 1 } = similarityOf(tf) ?? {}
    // Only the middle goes through the matrix; the offset is scaled but not turned. With the
    // middle at (500, 0) and the position at (0, 0), a quarter turn about the origin moves the
    // middle to (0, 500) and the position to (-500, 500). A matrix that is no similarity counts as
    // factor 1.
    const moved = add(transform(center, tf), mul(sub(position, center), factor))
    this.write(
      { position: moved, graphHeight: graphHeight * factor, scaleHeight: scaleHeight * factor },
      skipChangedKeys,
    )
  }
  /** In a block that was turned it turns as well. */
  override placeBy(tf: MatrixRecord): void {
    const { factor = 1 } = similarityOf(tf) ?? {}
    // A mirrored title would read backwards, so here only its middle is moved and the writing
    // keeps its rotation.
    if (mirrors(tf)) {
      this.transformBy(tf)
      return
    }
    const { position, graphHeight, scaleHeight, drawingRotate } = this.attrs
    this.write({
      position: transform(position, tf),
      drawingRotate: drawingRotate + toDegree(Math.atan2(tf.b, tf.a)),
      graphHeight: graphHeight * factor,
      scaleHeight: scaleHeight * factor,
    })
  }

  getDimensionMiddlePoint(): Point {
    const frames = this.frames()
    const [title, last = title] = frames
    // A title alone gives its own middle, since last falls back to it; with no text at all the
    // position stands in.
    return title ? midPoint(title.leftBottom, last.rightBottom) : copyPoint(this.attrs.position)
  }
  /** The middle, and where the scale begins. */
  override getGripPoints(): GripPoint[] {
    // Before the texts are built there is nothing to measure, so the position is the only grip.
    if (!this._children?.length) return [copyPoint(this.attrs.position)]
    const scale = this.childEntities()[1]
    return [this.getDimensionMiddlePoint(), ...(scale ? [copyPoint(scale.attrs.position)] : [])]
  }
  override moveGripPointsAt(index: number, newPos: Point): void {
    const grips = this.getGripPoints()
    const { position, drawingRatio, graphHeight, factor } = this.attrs
    // An index without a grip gives a zero offset, so position and factor keep their values.
    const offset = sub(newPos, grips[index] ?? newPos)
    if (index === 0) this.write({ position: add(position, offset) })
    else this.write({ factor: Math.max(0, factor + dot(offset, this.way) / (drawingRatio * graphHeight)) })
  }
  override changeDrawingRotate(value: number): void {
    const { position, drawingRotate } = this.attrs
    this.write({ position: rotateAbout(this.getDimensionMiddlePoint(), position, toRadian(value - drawingRotate)) })
  }

  // ----- panel and palette -----

  getEditEntityAttrs(): EditEntityAttrs {
    const shown = Object.fromEntries(panelKeys.map((key) => [key, this.attrs[key]]))
    return { ...shown, dlgKey: this.typeName } as EditEntityAttrs
  }
  override editEntityByUIParams(params: ObjectAttrs): void {
    // Keys outside panelKeys, such as dlgKey, are dropped, and so are undefined values, which
    // would otherwise be passed on as changes.
    const given = panelKeys.flatMap((key) => (params[key] === undefined ? [] : [[key, params[key]] as const]))
    super.editEntityByUIParams(Object.fromEntries(given))
  }

  override getProperty(): PropertyGroup[] {
    const style = (name: string, intlId: string) =>
      ({ name, intlId, kind: 'select', options: styleOptions(this._drawing.textStyles) }) as const
    // The values are those of the type attribute, and each one also ends the key of its label.
    const types = (['traditional', 'national'] as const).map((value) => ({
      value,
      labelIntlId: `arch.graphDimension.${value}`,
    }))
    const items: PropertyGroup['items'] = [
      { name: 'graphText', intlId: 'arch.graphDimension.title', kind: 'string' },
      style('graphTextStyleId', 'arch.graphDimension.titleStyle'),
      sizeItem('graphHeight', 'arch.graphDimension.titleHeight'),
      { name: 'scaleText', intlId: 'arch.graphDimension.scale', kind: 'string' },
      style('scaleTextStyleId', 'arch.graphDimension.scaleStyle'),
      sizeItem('scaleHeight', 'arch.graphDimension.scaleHeight'),
      { name: 'type', intlId: 'arch.graphDimension.underline', kind: 'select', options: types },
      lengthItem('factor', 'arch.graphDimension.gap', { min: 0 }),
    ]
    return [...super.getProperty(), { groupIntlId: 'noun.property.data', items }]
  }
  override getPropertyByKey(key: string): unknown {
    if (key !== 'graphTextStyleId' && key !== 'scaleTextStyleId') return super.getPropertyByKey(key)
    // An id that is not set or no longer found shows the standard style instead of an empty
    // choice.
    return this._drawing.getTextStyleById(this.attrs[key])?.selId ?? this._drawing.getStandardTextStyleId()
  }
  override setProperty(key: string, value: unknown): void {
    // Heights must be above 0, as the gap is divided by graphHeight when the scale is dragged. The
    // factor may be 0, which puts the scale right behind the title. Other values for these keys
    // are ignored without an error.
    const isHeight = key === 'graphHeight' || key === 'scaleHeight'
    if (!isHeight && key !== 'factor') super.setProperty(key, value)
    else if (Number.isFinite(Number(value)) && (isHeight ? Number(value) > 0 : Number(value) >= 0))
      this.write({ [key]: Number(value) })
  }
}
