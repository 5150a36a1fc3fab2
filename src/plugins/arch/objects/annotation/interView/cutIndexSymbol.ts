/*
 * Draws the symbol of a section cut, with its marks, numbers, sheet names and lines, from a path
 * of vertices in customedProps. Each vertex is kept as a triple with its two neighbouring mark
 * points around it. buildTemplateEntitiesAttributes hands the properties to withBars or
 * withCircles, which return plain records, while the geometry of the path comes from cutPath.
 * Edits go the other way: grips, mirrors, changes of the ratio and palette values compute new
 * properties, which write merges and stores. Places of numbers and sheets are stored too, so
 * whatever changes the path has to carry them along.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { type PropertyGroup, YES_OR_NO_OPTIONS } from '#database/core/objects/properties.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { mirrors } from '#database/entities/base/motions.ts'
import { sizeItem, styleOptions } from '#database/entities/base/propertyRows.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { directionAngle, toDegree, toRadian } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { along, copyPoint, polar, samePoint, sub } from '#geometry/base/vec.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { DbSymbolWithTexts } from '../../../shared/annotation/symbolWithTexts.ts'
import { archTextRecord } from '../../../shared/annotation/writings.ts'
import { getLayerAttrsByType, LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchType } from '../../../shared/names.ts'
import * as path from './cutPath.ts'
import { interViewRecords } from './interViewSymbolPart.ts'

/**
 * Where the name of a sheet stands at one end of the cut, and on which side of that point.
 */
interface ImagePlace {
  point: Point
  /** 1 above the point, 3 below it. */
  mode: number
}

export interface CutIndexSymbolProps {
  drawingRatio: number
  drawingRotate: number
  /**
   * From the start of the cut to its end. The middle point of each triple is the vertex; the
   * others are the ends of its strokes.
   */
  pointArray: path.Triple[]
  /**
   * Whether what lies behind the cut is shown or only the cut face, which has no ticks at its
   * ends. Only bars use it.
   */
  cutType: number
  /** Between the marks. */
  showCutLine: boolean
  /** 0 with bars, 1 with circles. */
  cutIndexType: number
  /**
   * Passed to the path functions. With circles, the section style replaces the first circle by a
   * thick stroke.
   */
  cutIndexStyle: number
  cutIndexNumber: string
  /** On paper, like all sizes. */
  numberWordHeight: number
  numberStyleId?: string
  /**
   * One place for each end, the start first. When empty, the places are computed from the path on
   * each build.
   */
  numberTextPtArr: Point[]
  useCutIndexImage: boolean
  /** Of the sheet that shows the section. */
  cutIndexImageContent: string
  /**
   * Which end names the sheet; any value that is neither start nor end counts as both.
   */
  dimensionPosition: number
  /**
   * Repeats the number at the inner vertices; only bars do so.
   */
  cornerAddNumber: boolean
  diameter: number
  dimensionWordHeight: number
  dimensionStyleId?: string
  /**
   * Gap between the point and the name of the sheet, relative to the height of that name.
   */
  baseLineRatio: number
  textHeightRatio: number
  textColor: string
  /**
   * With bars a missing place means no sheet name at that end, even if dimensionPosition asks for
   * one.
   */
  cutImageNumberStartPt?: ImagePlace
  cutImageNumberEndPt?: ImagePlace
}

/** On paper. */
const BAR_WIDTH = 0.5
/**
 * Of the stroke that stands for the first circle in the section style.
 */
const SECTION_WIDTH = 2
/**
 * Values that setProperty accepts only when finite and above 0.
 */
const sizes = ['numberWordHeight', 'dimensionWordHeight', 'diameter']
/**
 * The keys end the label ids in the palette, so renaming one also changes the label it looks up.
 */
const cutTypes = { withView: path.CutTypeEnum.section, faceOnly: path.CutTypeEnum.face }
const sheetPlaces = {
  atStart: path.SheetAtEnum.start,
  atEnd: path.SheetAtEnum.end,
  atBoth: path.SheetAtEnum.both,
}
/**
 * Each text is tagged with the property it shows. That is how an edit finds its property, even
 * though the same number stands at several places.
 */
const writings = { number: 'cutIndexNumber', image: 'cutIndexImageContent' }

/**
 * An open path of one width throughout, set at both ends of every piece.
 */
function pathRecord(points: Point[], width: number): TemplateRecord {
  const { dataArray } = GeoPolyline.fromPoints(points, false)
  for (const piece of dataArray) Object.assign(piece, { startWidth: width, endWidth: width })
  return { typeName: ObjectNameEnum.PolylinePlus, dataArray, closed: false }
}

/**
 * The end is 0 or 1 and is compared with dimensionPosition directly.
 */
const namesSheet = ({ useCutIndexImage, dimensionPosition: at }: CutIndexSymbolProps, end: number): boolean =>
  useCutIndexImage && (at === end || (at !== path.SheetAtEnum.start && at !== path.SheetAtEnum.end))

/**
 * Marks made of strokes. The texts come out as end numbers, sheet names, corner numbers, and
 * callers that address a text by index depend on this order.
 */
function withBars(props: CutIndexSymbolProps): TemplateRecord[] {
  const { pointArray: triples, cutIndexStyle: style, drawingRatio, drawingRotate: rotate, textColor: color } = props
  const number = (position: Point) =>
    archTextRecord(
      {
        ...{ writing: writings.number, content: props.cutIndexNumber, fontSize: props.numberWordHeight },
        ...{ color, drawingRatio, textStyleId: props.numberStyleId },
      },
      { position, rotate },
    )
  const image = ({ point, mode }: ImagePlace) => {
    // From paper to drawing: 0.3 of the height 3.5 at ratio 100 is 105.
    const gap = props.baseLineRatio * props.dimensionWordHeight * drawingRatio
    // Across the writing and not across the cut, so a turned symbol keeps its sheet names above or
    // below their points.
    const up = toRadian(rotate) + (mode === 1 ? Math.PI / 2 : -Math.PI / 2)
    return archTextRecord(
      {
        ...{ writing: writings.image, content: props.cutIndexImageContent, fontSize: props.dimensionWordHeight },
        ...{ color, drawingRatio, textStyleId: props.dimensionStyleId },
      },
      { position: polar(point, gap, up), rotate, verticalMode: mode === 1 ? 1 : 3 },
    )
  }
  // Both slots stay in the array even when undefined, so the index still tells the end; missing
  // places are dropped further down.
  const images = [props.cutImageNumberStartPt, props.cutImageNumberEndPt].filter((_, end) => namesSheet(props, end))
  const cutLines = props.showCutLine ? path.betweenMarks(triples, style) : []
  // Stored places win, as they may have been dragged; an empty list falls back to the computed
  // ones.
  const numbers = props.numberTextPtArr.length ? props.numberTextPtArr : path.numberPlaces(triples, style, drawingRatio)
  return [
    ...numbers.map(number),
    ...triples.map((_, i) => pathRecord(path.strokesOf(triples, i, style, props.cutType), BAR_WIDTH * drawingRatio)),
    ...cutLines.map((ends) => ({ ...pathRecord(ends, 0), lineType: 'CENTER', lineTypeScale: drawingRatio / 10 })),
    ...images.flatMap((place) => (place ? image(place) : [])),
    ...(props.cornerAddNumber
      ? triples.slice(1, -1).map((triple) => number(path.cornerPlace(triple, drawingRatio)))
      : []),
  ]
}

/**
 * Marks made of circles, which hold number and sheet themselves. The stored number places and the
 * points of the sheet places are not used here.
 */
function withCircles(props: CutIndexSymbolProps): TemplateRecord[] {
  const { pointArray: triples, cutIndexStyle: style, drawingRatio, diameter } = props
  // A diameter of 10 at ratio 100 gives a radius of 500.
  const radius = (diameter * drawingRatio) / 2
  const last = triples.length - 1
  // With fewer than two vertices the cut has no direction, and nothing is drawn.
  if (last < 1) return []
  const isSection = style === path.CutIndexStyleEnum.section
  const [start, next] = [triples[0][1], triples[1][1]]
  // Without a tick one looks to the left of the cut.
  const view = (i: number) => {
    // A tick that falls on its vertex has no direction of its own. For a cut running to the right
    // the fallback is 90 degrees, so one looks up.
    const [tick, vertex] = [path.tickOf(triples, i, style), triples[i][1]]
    return samePoint(tick, vertex) ? directionAngle(start, next) + Math.PI / 2 : directionAngle(vertex, tick)
  }
  // The view is computed in radians, while the records take degrees, hence the conversion.
  const symbol = (i: number) =>
    interViewRecords(
      {
        ...{ drawingRatio, diameter, drawingRotate: props.drawingRotate, textStyleId: props.numberStyleId },
        ...{ elevationNumber: props.cutIndexNumber, imageNumContent: props.cutIndexImageContent },
        ...{ useIndexImageNumber: namesSheet(props, i ? 1 : 0), textHeightRatio: props.textHeightRatio },
        ...{ textColor: props.textColor, centerPoint: triples[i][1], hatchAngle: toDegree(view(i)) },
      },
      writings,
    )
  // The stroke goes to the right of the cut, or to the left when the sheet place at the end is
  // below its point. The mode flips in a mirror, so the stroke changes sides with it.
  const across = directionAngle(start, next) + (props.cutImageNumberEndPt?.mode === 3 ? Math.PI / 2 : -Math.PI / 2)
  // The connecting line is added last, after both marks.
  return [
    ...(isSection
      ? [pathRecord([start, polar(start, radius * Math.SQRT2, across)], SECTION_WIDTH * drawingRatio)]
      : symbol(0)),
    ...symbol(last),
    pathRecord(path.betweenCircles(triples, radius, style), 0),
  ]
}

/** Where a section is cut, where one looks, and its number. */
export class DbCutIndexSymbol extends DbSymbolWithTexts<CutIndexSymbolProps> {
  static override readonly typeName: string = ArchType.CUT_INDEX_SYMBOL
  /**
   * Each point that belongs to the geometry, listed by path. A new property that holds points
   * needs its entry here as well.
   */
  static override readonly points = [
    ...['pointArray[].0', 'pointArray[].1', 'pointArray[].2', 'numberTextPtArr[]'],
    ...['cutImageNumberStartPt.point', 'cutImageNumberEndPt.point'],
  ]
  /**
   * Sizes are on paper: a number of 5 is 500 high at ratio 100. The empty pointArray draws nothing
   * until a path is given.
   */
  static override readonly defaultProps = {
    ...{ drawingRatio: 100, drawingRotate: 0, pointArray: [], cutType: 0, showCutLine: false, cutIndexType: 0 },
    ...{ cutIndexNumber: '1', numberWordHeight: 5, numberTextPtArr: [], useCutIndexImage: false },
    ...{ cutIndexImageContent: 'AO1', cornerAddNumber: false, diameter: 10, dimensionPosition: 2 },
    ...{ dimensionDirection: 1, dimensionWordHeight: 3.5, cutIndexStyle: 0, baseLineRatio: 0.3 },
    ...{ textHeightRatio: 0.6, textColor: '7', ucsFlag: false, isUnderUcs: false },
  }
  /**
   * The two properties that texts can be edited into; the names are the same tags the records
   * carry.
   */
  static override readonly writings = [{ content: writings.number }, { content: writings.image }]
  static override readonly looks = ['numberWordHeight', 'textColor']
  static override readonly refs: readonly RefPath[] = [
    ...DbSymbolWithTexts.refs,
    { path: 'customedProps.numberStyleId', type: RefIdType.TextStyle },
    { path: 'customedProps.dimensionStyleId', type: RefIdType.TextStyle },
  ]

  override getDefaultLayer() {
    return getLayerAttrsByType(LayerTranslateKeyEnum.SYMBOL, this._drawing)
  }
  override buildTemplateEntitiesAttributes(props: CutIndexSymbolProps): TemplateRecord[] {
    // Any type other than 0 or 1 gives no records at all.
    if (props.cutIndexType === 0) return withBars(props)
    return props.cutIndexType === 1 ? withCircles(props) : []
  }

  /**
   * Changes are laid over the current customedProps, so keys that are not named keep their values.
   */
  private write(changes: Partial<CutIndexSymbolProps>, skipChangedKeys?: boolean): void {
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, ...changes } }, skipChangedKeys)
  }
  /** The numbers of the sheet, where there are any. */
  private withImages(change: (place: ImagePlace, end: 0 | 1) => ImagePlace): Partial<CutIndexSymbolProps> {
    // A place that is not set gets no key at all, so merging the result neither creates nor clears
    // one.
    const { cutImageNumberStartPt: first, cutImageNumberEndPt: second } = this.customedProps
    return {
      ...(first && { cutImageNumberStartPt: change(first, 0) }),
      ...(second && { cutImageNumberEndPt: change(second, 1) }),
    }
  }

  /** In a mirror the numbers of the sheet change sides. */
  protected override writePlacement(
    place: Partial<Placement>,
    tf: () => MatrixRecord,
    skipChangedKeys?: boolean,
  ): void {
    // Has to come first: withImages below reads the stored points again, and points read before
    // the move would overwrite it.
    super.writePlacement(place, tf, skipChangedKeys)
    if (!mirrors(tf())) return
    // Swaps above and below, so a second mirror restores the first state.
    this.write(
      this.withImages(({ point, mode }) => ({ point, mode: mode === 1 ? 3 : 1 })),
      skipChangedKeys,
    )
  }

  /** Strokes and numbers keep their size on paper, and the cut its place in the building. */
  override drawingRatioChange(ratio: number): void {
    const { pointArray, numberTextPtArr, drawingRatio } = this.customedProps
    // Zero, negative and non-finite ratios are ignored, as the factor could not be used or undone;
    // an equal ratio needs no work.
    if (!(ratio > 0) || !Number.isFinite(ratio) || ratio === drawingRatio) return
    // From 100 to 50 the factor is 0.5: a number at (0, 1000) over the vertex (0, 0) comes to (0,
    // 500), while the vertex stays.
    const factor = ratio / drawingRatio
    const last = pointArray.length - 1
    // Scales the distance to the vertex of its own end. It is also given to map directly, so index
    // 0 belongs to the first vertex and later ones to the last.
    const about = (point: Point, end: number): Point => {
      const [, vertex] = pointArray[end ? last : 0]
      return along(vertex, sub(point, vertex), factor)
    }
    this.write({
      drawingRatio: ratio,
      pointArray: path.enlarged(pointArray, factor),
      numberTextPtArr: numberTextPtArr.map(about),
      ...this.withImages(({ point, mode }, end) => ({ point: about(point, end), mode })),
    })
  }

  /**
   * Puts numbers and sheet names back to their computed places, dropping earlier drags. A sheet
   * place that is not set stays unset, and one without a computed place keeps its point.
   */
  textReset(): void {
    const { pointArray, cutIndexStyle, drawingRatio } = this.customedProps
    const images = path.imagePlaces(pointArray, cutIndexStyle)
    this.write({
      numberTextPtArr: path.numberPlaces(pointArray, cutIndexStyle, drawingRatio).map(copyPoint),
      ...this.withImages(({ point, mode }, end) => ({ point: copyPoint(images[end] ?? point), mode })),
    })
  }

  /** The vertices of the cut, then its numbers. */
  override getRelativeGripPoints(): GripPoint[] {
    const { pointArray, numberTextPtArr, cutIndexType } = this.customedProps
    // Circles hold their numbers inside, so only bars offer them as grips.
    const numbers = cutIndexType === 0 ? numberTextPtArr : []
    // moveGripPointsAt splits the index at the length of pointArray, so the vertices have to come
    // first. Copies keep the stored points from being changed through a grip.
    return [...pointArray.map(([, vertex]) => vertex), ...numbers].map(copyPoint)
  }
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    // Path and numbers are read from originEntity, so when a drag passes the untouched symbol each
    // step starts from there and the moves do not add up.
    const { pointArray, numberTextPtArr } = (originEntity as DbCutIndexSymbol).customedProps
    const to = copyPoint(this.toOwnFrame(newPos))
    // With two vertices, index 3 is the second number. Only that number moves, and the path stays.
    if (index >= pointArray.length) {
      this.write({ numberTextPtArr: numberTextPtArr.with(index - pointArray.length, to) })
      return
    }
    // Moving a vertex may turn the marks at both ends, so the path function also returns how each
    // end has moved.
    const { triples, ends } = path.withVertex(pointArray, index, to)
    this.write({
      pointArray: triples,
      numberTextPtArr: numberTextPtArr.map((point, end) => path.carried(point, ends[end] ?? ends[1])),
      ...this.withImages(({ point, mode }, end) => ({ point: path.carried(point, ends[end]), mode })),
    })
  }

  /** One number stands at several places, so it counts what a text is and not where it comes. */
  override getIncrementTextEntity(index: number, content: string): this {
    // The change is made on a clone, so this symbol keeps its number. The index picks the text
    // whose property takes the new content, and all places that show that property follow.
    const copy = this.clone()
    copy.replaceAttrs(copy.getAttrsAfterChangingText({ delta: deltaOf(content) } as ObjectAttrs, index))
    return copy
  }

  // ----- palette -----

  override getProperty(): PropertyGroup[] {
    // The position in the list is the stored value: bars are 0 and circles 1, so the order must
    // not change.
    const types = ['national', 'international'].map((name, value) => ({
      value,
      labelIntlId: `arch.cutIndexSymbol.${name}`,
    }))
    // Turns a record of names and values into options, with the name as the end of the label id.
    const choice = (values: Record<string, number>) =>
      Object.entries(values).map(([name, value]) => ({ value, labelIntlId: `arch.cutIndexSymbol.${name}` }))
    const options = styleOptions(this._drawing.textStyles)
    // Rows that have an effect on bars only; they are left out for circles.
    const bars: PropertyGroup['items'] = [
      { name: 'cutType', intlId: 'arch.cutIndexSymbol.cutType', kind: 'select', options: choice(cutTypes) },
      { name: 'showCutLine', intlId: 'arch.cutIndexSymbol.cutLine', kind: 'select', options: YES_OR_NO_OPTIONS },
    ]
    // drawingRatio is listed here but not in sizes, so the base class handles its changes.
    const items: PropertyGroup['items'] = [
      sizeItem('drawingRatio', 'arch.noun.outputScale'),
      { name: 'cutIndexType', intlId: 'arch.cutIndexSymbol.style', kind: 'select', options: types, reload: true },
      ...(this.customedProps.cutIndexType === 0 ? bars : []),
      { name: 'cutIndexNumber', intlId: 'arch.index.serialNumber', kind: 'string' },
      sizeItem('numberWordHeight', 'wsd.common.textHeight'),
      { name: 'numberStyleId', intlId: 'arch.index.numberStyle', kind: 'select', options },
      { name: 'useCutIndexImage', intlId: 'arch.cutIndexSymbol.useImage', kind: 'select', options: YES_OR_NO_OPTIONS },
      {
        name: 'dimensionPosition',
        intlId: 'arch.cutIndexSymbol.sheetAt',
        kind: 'select',
        options: choice(sheetPlaces),
      },
      { name: 'cutIndexImageContent', intlId: 'arch.index.sheetNumber', kind: 'string' },
      sizeItem('dimensionWordHeight', 'arch.cutIndexSymbol.imageHeight'),
      { name: 'cornerAddNumber', intlId: 'arch.cutIndexSymbol.corners', kind: 'select', options: YES_OR_NO_OPTIONS },
      sizeItem('diameter', 'arch.index.diameter'),
    ]
    return [...super.getProperty({ withShapes: false }), { groupIntlId: 'noun.property.data', items }]
  }
  override getPropertyByKey(key: string): unknown {
    if (key !== 'numberStyleId' && key !== 'dimensionStyleId') return super.getPropertyByKey(key)
    // A style that is not set or no longer found is shown as the standard one.
    const id = this.customedProps[key] ?? ''
    return this._drawing.getTextStyleById(id)?.selId ?? this._drawing.getStandardTextStyleId()
  }
  override setProperty(key: string, value: unknown): void {
    // Style ids and sizes are written straight into customedProps, and other keys go to the base
    // class. A size that is not a finite number above 0 is dropped without an error, and the old
    // one stays.
    if (key === 'numberStyleId' || key === 'dimensionStyleId') this.write({ [key]: value as string })
    else if (!sizes.includes(key)) super.setProperty(key, value)
    else if (Number(value) > 0 && Number.isFinite(Number(value))) this.write({ [key]: Number(value) })
  }
}
