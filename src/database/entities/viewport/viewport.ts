/*
 * Holds a window on a sheet: an outline on the paper, stored as JSON text, and the view of the
 * model inside it. The outline is read once into a cached curve, which answers for box, hits,
 * hatching and grips. Changes go to a clone that is written back together with the values that
 * must follow it. The view is a twist, an inner centre, a scale and a paper centre, combined into
 * one matrix that snapping uses too. The same class also stores the view of a whole space, marked
 * by its name. Changed viewports make the title blocks on their sheet draw again.
 */
import { asList } from '#common/objects.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import {
  DbEntity,
  type EntityAttrs,
  type GripPoint,
  type OsnapPoint,
  type SelectPoint,
} from '#database/core/objects/entity.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { CmdTypeEnum, OsnapKind } from '#database/core/objects/enums.ts'
import { boxOfRect } from '#database/core/objects/geoSelect.ts'
import { DbIcon } from '#database/core/objects/icon.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { DbUCS, type UcsAttrs } from '#database/core/tables/ucs.ts'
import { toDegree } from '#geometry/base/angle.ts'
import { bboxToRect, centerPos, transformBbox } from '#geometry/base/bboxMath.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { add, cross, sub, transform } from '#geometry/base/vec.ts'
import { getViewPortEntitiesOsnapPoints } from '../block/snap.ts'
import { type CurveJson, readCurve, writeCurve } from '../base/curveJson.ts'
import { mirroring, moving, scaling, turning } from '../base/motions.ts'
import { aboveZero, lengthItem, pointItems, shapeGroup } from '../base/propertyRows.ts'
import { type FittedView, fitView, isStandardScale, standardScales } from './fit.ts'

/**
 * Several values depend on each other. `innerHeight` is `height / customScale`: a window 100 high
 * at scale 0.5 shows 200 units of the model. `center`, `width` and `height` describe the outline
 * in numbers and serve as the box when there is no `border`. Whoever changes one has to keep the
 * others in step.
 */
export interface ViewportAttrs extends EntityAttrs {
  name?: string
  /** The outline on the paper as JSON text. */
  border?: string
  center: Point & { z?: number }
  width: number
  height: number
  /** The model point at the centre, seen with the twist. */
  innerCenter: Point
  innerHeight: number
  /** Paper units for one of the model. */
  customScale: number
  /**
   * Kept along with customScale when a scale is set, but the property of this name is answered
   * from customScale.
   */
  standardScale: number
  annotationScale: number
  /** Radians by which the model is turned. */
  twistAngle: number
  show: boolean
  clipped: boolean
  /** Against zooming and panning. */
  locked: boolean
  ucs?: UcsAttrs
  customedProps: { frozenLayerIds?: string[]; [key: string]: unknown }
}

/**
 * Returns new objects at each call, so no two viewports share axes that one of them might change.
 */
export const defaultUcs = (): UcsAttrs => ({
  origin: { x: 0, y: 0 },
  xDir: { x: 1, y: 0 },
  yDir: { x: 0, y: 1 },
  isCurrent: true,
})

const ACTIVE_NAME = '*Active'
const ACTIVE_COLOR = '160'
const CUSTOM = 'custom'
const MOVE = 'move'
/**
 * Outlines of these kinds get one more grip in the middle, by which the whole window is moved.
 */
const curvesWithMoveGrip = new Set<string>([ObjectNameEnum.PolylinePlus, ObjectNameEnum.Spline])
const styleKeys = ['layerId', 'lineType', 'lineTypeScale', 'lineWeight', 'color']

/** Older records write the axes in small letters and mix the style of the viewport in. */
function normalUcs({ xdir, ydir, ...ucs }: ObjectAttrs): UcsAttrs {
  const rest = Object.fromEntries(Object.entries(ucs).filter(([key]) => !styleKeys.includes(key)))
  // `rest` comes last, so axes already written as `xDir` and `yDir` win over the older spelling. A
  // missing old axis adds no key at all.
  return { ...(xdir && { xDir: xdir }), ...(ydir && { yDir: ydir }), ...rest } as UcsAttrs
}

/** Title blocks tell the scale of the view beside them. */
function showScales(changed: DbEntity | DbEntity[]): void {
  const views = asList(changed).filter((one) => one.typeName === ObjectNameEnum.Viewport)
  // A set, so that a sheet with several changed viewports is gone through once. Without any
  // viewport among the changes the set is empty, and `views[0]` below isn't reached.
  const sheets = new Set(views.map(({ parent }) => parent as unknown as { viewports?: object; entities(): DbEntity[] }))
  for (const sheet of sheets) {
    // Skips parents without viewports, and the model, whose stored view has no title block beside
    // it on a sheet.
    if (!sheet?.viewports || views[0].drawing === (sheet as unknown)) continue
    const blocks = sheet.entities().filter(({ attrs }) => attrs.symbolId || attrs.extractId)
    // The blocks' own attributes haven't changed, so what they have cached would go on showing the
    // old scale.
    for (const block of blocks) block.clearCaches()
    if (blocks.length) views[0].drawing.updateEntity(blocks)
  }
}

/** A window on a sheet through which the model is seen, or the stored view of the model itself. */
export class DbViewport extends DbEntity<ViewportAttrs> {
  static override readonly typeName: string = ObjectNameEnum.Viewport
  static override readonly drawingAttributeName: string = 'viewports'
  static override readonly refs = [{ path: 'customedProps.frozenLayerIds[]' }]

  /** Set by the view while the coordinate system is to be seen in place of the outline. */
  declare showUcsIcon?: boolean

  override beforeSetAttrs(record: ViewportAttrs): ViewportAttrs {
    const filled = super.beforeSetAttrs(record)
    if (filled.ucs && typeof filled.ucs === 'object') filled.ucs = normalUcs(filled.ucs)
    // Frozen layers are read through this object without a check, so it has to exist. The twist
    // needs a number as well: adding an angle to undefined would give NaN.
    filled.customedProps ??= {}
    filled.twistAngle ??= 0
    filled.center ??= { x: 0, y: 0 }
    filled.innerCenter ??= { x: 0, y: 0 }
    return filled
  }

  override onInitialized(): void {
    const { onAddEntity, onUpdateEntity, onDestroyEntity } = this._drawing.events
    // Added, changed and deleted viewports can all alter which scale a title block has to tell.
    for (const event of [onAddEntity, onUpdateEntity, onDestroyEntity]) event.addEventListener(showScales)
  }

  setDefaultAttrs(): void {
    const origin = { x: 0, y: 0 }
    // Clears the view but keeps the other attributes, such as the border and the parent. The zeros
    // are allowed for elsewhere: the matrix takes a scale of 0 as 1, and `ratio` answers 1 when
    // both heights are 0.
    this.replaceAttrs({
      ...this.attrs,
      annotationScale: 0,
      customScale: 0,
      locked: false,
      show: false,
      standardScale: 0,
      center: origin,
      innerCenter: origin,
      clipped: true,
      width: 0,
      height: 0,
      innerHeight: 0,
      ucs: defaultUcs(),
    })
  }

  /** Marks the viewport that stands for the whole sheet or for model space. */
  setNameActive(): void {
    this.replaceAttrs({ ...this.attrs, name: ACTIVE_NAME })
  }
  isNameActive(): boolean {
    return this.attrs.name === ACTIVE_NAME
  }
  /** What stands for a whole space is no object on it: erased or copied, its sheet would lose its own settings. */
  override get selectable(): boolean {
    return !this.isNameActive() && super.selectable
  }
  /** Units of the model for one of the paper. */
  get ratio(): number {
    const { innerHeight, height } = this.attrs
    // With height 100 and inner height 200 this is 2. A height of 0 gives NaN or Infinity, and the
    // line below answers 1 for both, as it does for a ratio that isn't above 0.
    const ratio = innerHeight / height
    // A height that was fitted lies a hair beside the scale that was chosen.
    return ratio > 0 && Number.isFinite(ratio) ? Number(ratio.toPrecision(9)) : 1
  }
  /**
   * True for a real window: one with an outline, lying on a sheet, that doesn't stand for a whole
   * space.
   */
  isLinkModelView(): boolean {
    return !this.isNameActive() && this.parent !== this._drawing && Boolean(this.attrs.border)
  }

  // ----- outline -----

  getBorderEntity(): DbEntity | undefined {
    // The cached curve is shared by all methods here, so callers must not change it: store() works
    // on a clone. It is read with the viewport's own style and therefore drawn in it.
    const known = this.getCache<DbEntity>('border')
    if (known) return known
    return this.setCache('border', readCurve(this._drawing, this.attrs.border, this.cloneStyleAttrs())) ?? undefined
  }

  override calculateBbox(): Bbox {
    const { center, width = 0, height = 0 } = this.attrs
    const border = this.getBorderEntity()
    // The outline goes first, as it may have any shape. Without one the box comes from the
    // numbers: centre (50, 50) with a size of 100 by 100 gives 0 to 100 both ways.
    if (border) return border.bbox()
    const { x, y } = center ?? { x: 0, y: 0 }
    return { minX: x - width / 2, minY: y - height / 2, maxX: x + width / 2, maxY: y + height / 2 }
  }
  override polygonBorder(): Point[] {
    return this.getBorderEntity()?.polygonBorder() ?? []
  }
  override getTessellationPoints(): Point[] {
    return this.getBorderEntity()?.getTessellationPoints() ?? []
  }
  /**
   * The outline alone is asked. What is seen of the model inside the window isn't tested here.
   */
  override isIntersectedWith(rect: Rect): boolean {
    return this.getBorderEntity()?.isIntersectedWith(rect) ?? false
  }
  override isIntersectedWithPolyline(polyline: GeoCurve): boolean {
    return this.getBorderEntity()?.isIntersectedWithPolyline(polyline) ?? false
  }
  /**
   * Goes with getHatchGeo(), which offers the outline as a boundary to be hatched.
   */
  override isSpecialCmd(kind: CmdTypeEnum): boolean {
    return kind === 'HATCH'
  }
  override getHatchGeo(viewBox?: Bbox): GeoCurve[] {
    return this.getBorderEntity()?.getHatchGeo(viewBox) ?? []
  }

  // ----- layers frozen in this viewport alone -----

  get frozenLayerIdSet(): ReadonlySet<string> {
    const known = this.getCache<Set<string>>('frozen')
    // A viewport without a list gets an empty set, since a Set made from undefined has no members.
    return known ?? (this.setCache('frozen', new Set(this.attrs.customedProps.frozenLayerIds)) as Set<string>)
  }

  /** Viewports with one key show the same layers. The name is spelled as its callers spell it. */
  getFrozeLayerKey(): string {
    // Sorting makes the key independent of the order in which layers were frozen: `[b, a]` and
    // `[a, b]` both give `a,b`.
    return [...this.frozenLayerIdSet].sort().join()
  }

  /** Looked up each time: layers and what is drawn on them change without this viewport. */
  getFrozenEntities(): DbEntity[] {
    const frozen = this.frozenLayerIdSet
    // With nothing frozen, the walk through the whole drawing is spared.
    return frozen.size ? this._drawing.entities().filter(({ attrs }) => frozen.has(attrs.layerId ?? '')) : []
  }

  // ----- what is shown -----

  static getDefaultBorderRect(): Rect {
    // Inside the margins of an A4 sheet on its side.
    return { x: 10, y: 200, width: 277, height: 190 }
  }

  /**
   * The fit decides scale, inner height and centres. The scales set here are starting values: the
   * view itself is seen at the fitted customScale, not at standardScale.
   */
  static getViewportAttrsByModelRectAndBorderRect(modelBbox: Rect, borderRect: Rect) {
    return {
      ...fitView(modelBbox, borderRect),
      show: true,
      clipped: true,
      locked: false,
      annotationScale: 1,
      standardScale: 1,
    }
  }

  /** Shows the whole model inside a border. */
  static getDefaultViewportAttrs(
    drawing: DbDrawing,
    border: CurveJson,
    borderRect: Rect,
    borderStyles: EntityAttrs = {},
  ) {
    // A drawing without entities has no extent to fit, so a sheet-sized rectangle takes its place.
    const model = drawing.entities().length ? bboxToRect(drawing.bbox()) : DbViewport.getDefaultBorderRect()
    // Styles are spread last, so a key among them wins over a fitted value of the same name.
    return {
      ...DbViewport.getViewportAttrsByModelRectAndBorderRect(model, borderRect),
      border: JSON.stringify(border),
      ...borderStyles,
    }
  }

  /** From the model to the paper, as it is stored or as other values would show it. */
  getTransformMatrix(view: Partial<ViewportAttrs> = {}): Matrix {
    const { twistAngle, innerCenter, customScale, center } = { ...this.attrs, ...view }
    // The order matters. The inner centre is measured in the model after the twist, so the turn
    // comes first. Then that point is brought to the origin, scaled about it and moved to its
    // place on the paper. With no twist, inner centre (100, 50), scale 0.5 and centre (50, 50),
    // the point (200, 100) goes to (100, 50), (50, 25) and finally (100, 75).
    return new Matrix()
      .rotate(twistAngle)
      .translate(-innerCenter.x, -innerCenter.y)
      .scale(customScale || 1)
      .translate(center.x, center.y)
  }

  /** The inner centre that makes the given matrix, with the twist and centre as they are. */
  calcInnerCenter(currMatrix: MatrixRecord, customScale: number): Point {
    const { center, twistAngle } = this.attrs
    // Takes the steps of getTransformMatrix() off again: first the paper centre, then the scale,
    // and by `append` the twist, which had been applied before all else. What is left is the shift
    // by the negative inner centre, hence the signs below. `customScale` has to be the scale
    // contained in the matrix and must not be 0.
    const { tx, ty } = Matrix.create(currMatrix)
      .translate(-center.x, -center.y)
      .scale(1 / customScale)
      .append(new Matrix().rotate(-twistAngle))
    return { x: -tx, y: -ty }
  }

  // ----- coordinate system -----

  getCurrentUcs(): DbUCS | undefined {
    const { ucs, ucsPerViewport } = this.attrs
    // The stored view of the model follows the drawing's current system, unless each viewport is
    // to have its own. Windows on a sheet use what is stored with them.
    if (!ucsPerViewport && this.parent === this._drawing) {
      const current = this._drawing.getCurrentUCS() as DbUCS | undefined
      if (current) return current
    }
    // The record's `ucs` is copied at its top level, so replacing an axis on the result doesn't
    // reach the stored attributes.
    return new DbUCS(ucs && typeof ucs === 'object' ? { ...ucs } : defaultUcs(), this._drawing)
  }

  drawUcs(renderer: EntityRenderer, ucs: DbUCS): RenderGeometry {
    const { origin, xDir, yDir } = ucs.attrs
    const isOfSheet = this.isNameActive() && this.parent !== this._drawing
    // The sign of the cross product tells the handedness: x (1, 0) with y (0, 1) gives 1, and with
    // y (0, -1) the icon has to be flipped. The angle below comes from the x axis alone, so it
    // couldn't show this.
    const flip = cross(xDir, yDir) > 0 ? 1 : -1
    const angle = toDegree(Math.atan2(xDir.y, xDir.x))
    return renderer.drawIconGeometry(new DbIcon('ucs', origin, angle, 1, flip, isOfSheet ? ACTIVE_COLOR : undefined))
  }

  /**
   * Draws either the coordinate system or the outline, never both. The model seen through the
   * window isn't drawn here.
   */
  override draw(renderer: EntityRenderer, options: RenderOptions): RenderGeometry {
    if (this.showUcsIcon) {
      const ucs = this.getCurrentUcs()
      return ucs ? this.drawUcs(renderer, ucs) : renderer.drawSubGeometries([])
    }
    return this.getBorderEntity()?.draw(renderer, options) ?? renderer.drawSubGeometries([])
  }

  // ----- snapping -----

  override getOsnapPoints(mode: OsnapKind, pos: Point, tol: number, startPos?: Point): OsnapPoint[] {
    const border = this.getBorderEntity()
    if (!border) return []
    // Model points are looked for as they appear on the paper, so `pos` and `tol` stay in paper
    // units whatever the scale is.
    const matrix = this.getTransformMatrix()
    const inside = getViewPortEntitiesOsnapPoints(this._drawing, matrix, border, mode, pos, tol, startPos)
    const [first, ...others] = border.getOsnapPoints(mode, pos, tol, startPos)
    // Points of the model come before those of the outline. The first point of the outline also
    // carries the curve it belongs to.
    return first ? [...inside, { ...first, nearModel: border }, ...others] : inside
  }

  // ----- grips -----

  override getGripPoints(): GripPoint[] {
    const border = this.getBorderEntity()
    if (!border) return []
    const grips = border.getGripPoints()
    if (!curvesWithMoveGrip.has(border.typeName)) return grips
    // The extra grip has to stay last: moveGripPointsAt() knows it by its index, which equals the
    // number of the outline's own grips. On an outline with four grips it is number 4.
    return [...grips, { ...centerPos(border.bbox()), kind: MOVE }]
  }

  override moveGripPointsAt(index: number, newPos: Point, kind?: unknown, originEntity?: DbEntity): void {
    const border = this.getBorderEntity()
    if (!border) return
    // Measured before anything moves, since the offsets below are the way from the old middle to
    // the new point.
    const middle = centerPos(border.bbox())
    const isMoveGrip = curvesWithMoveGrip.has(border.typeName) && index === border.getGripPoints().length
    // The grip is recognised by its kind or, when the caller passes none, by its index.
    if (kind === MOVE || isMoveGrip) {
      this.translate(sub(newPos, middle))
      return
    }
    const { center } = this.attrs
    // Grip 0 of a rectangle moves it as a whole, so the paper centre has to go along. Dragged from
    // (50, 50) to (60, 50), it adds (10, 0) to the centre.
    const isMoved = border.typeName === ObjectNameEnum.Rect && index === 0
    // When the caller hands over the viewport as it was before, its outline is the one to start
    // from. Otherwise the present outline serves.
    const origin = (originEntity as DbViewport | undefined)?.getBorderEntity() ?? border
    this.store(border, (b) => b.moveGripPointsAt(index, newPos, kind, origin.clone()), {
      ...(isMoved && { center: add(center, sub(newPos, middle)) }),
    })
  }

  override getSelectPoints(rect?: Rect): SelectPoint[] {
    return this.getBorderEntity()?.getSelectPoints(rect) ?? []
  }

  // ----- moving -----

  /** Changes the outline and writes it back; a curve may be replaced by one of another kind. */
  private store(
    border: DbEntity | undefined,
    work: (border: DbEntity) => DbEntity | void,
    more: Partial<ViewportAttrs>,
    skipChangedKeys?: boolean,
  ): void {
    const copy = border?.clone()
    // `work` may change the clone in place and return nothing, or return another entity that takes
    // the clone's place.
    const changed = copy && (work(copy) ?? copy)
    // Without an outline just the other values are written. Both parts go into one replaceAttrs
    // call, so the outline and the numbers beside it don't come apart in between.
    const outline = changed ? { border: writeCurve(changed) } : {}
    this.replaceAttrs({ ...this.attrs, ...outline, ...more }, skipChangedKeys)
  }

  override translate(offset: Point): void {
    // The inner centre stays, because the window still shows the same part of the model.
    const center = add(this.attrs.center, offset)
    this.store(this.getBorderEntity(), (b) => b.transformBy(moving(offset)), { center })
  }

  /** About the origin when no base point is given; the model turns with the outline. */
  override rotate(angle: number, base?: Point): void {
    const tf = turning(angle, base)
    // The paper centre turns about the base point, but the inner centre turns about the origin: it
    // is a model point that already contains the twist, and the twist is applied about the origin.
    // A quarter turn takes inner centre (100, 50) to (-50, 100).
    const { center, innerCenter, twistAngle } = this.attrs
    this.store(this.getBorderEntity(), (b) => b.transformBy(tf), {
      twistAngle: twistAngle + angle,
      center: transform(center, tf),
      innerCenter: transform(innerCenter, turning(angle)),
    })
  }

  /** Only the outline grows: the scale at which the model is seen stays. */
  override scale(basePoint: Point, factor: number): void {
    const tf = scaling(basePoint, factor)
    // Height and inner height grow by the same factor, so their ratio is kept. At factor 2,
    // heights of 100 and 200 become 200 and 400, and the scale is still 0.5.
    const { center, width, height, innerHeight } = this.attrs
    this.store(this.getBorderEntity(), (b) => b.transformBy(tf), {
      center: transform(center, tf),
      width: width * factor,
      height: height * factor,
      innerHeight: innerHeight * factor,
    })
  }

  /** The model is fitted anew: it can't be seen from behind. */
  override mirror(p1: Point, p2: Point): void {
    const tf = mirroring(p1, p2)
    this.store(this.getBorderEntity(), (b) => b.transformBy(tf), { center: transform(this.attrs.center, tf) })
    // Asked for again after the store, because the fit is meant for the mirrored outline.
    const border = this.getBorderEntity()
    if (!border) return
    // Nothing but the inner centre is taken from the fit: the scale and the inner height stay as
    // they were chosen.
    this.replaceAttrs({ ...this.attrs, innerCenter: this.fitted(border).innerCenter })
  }

  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): DbEntity | void {
    const { rotation } = Matrix.create(tf).extract()
    // extract() gives degrees, while the twist is kept in radians.
    const angle = (rotation * Math.PI) / 180
    const { center, innerCenter, twistAngle } = this.attrs
    // The centre takes the whole matrix, the inner centre just its turn: a shift on the paper must
    // not change which part of the model is seen.
    const moved = {
      center: transform(center, tf),
      twistAngle: twistAngle + angle,
      innerCenter: transform(innerCenter, turning(angle)),
    }
    this.store(this.getBorderEntity(), (b) => b.transformBy(tf), moved, skipChangedKeys)
  }

  /** The whole model as it is seen, with the twist. */
  private fitted(border: DbEntity): FittedView {
    const drawing = this._drawing
    const model = drawing.entities().length ? drawing.bbox() : boxOfRect(DbViewport.getDefaultBorderRect())
    return fitView(bboxToRect(transformBbox(model, turning(this.attrs.twistAngle))), bboxToRect(border.bbox()))
  }

  override onDestroy(noRender?: boolean): void {
    const sheet = this.parent as { activeViewport?: DbViewport | null } | undefined
    // Done before the base class destroys the viewport, so that the sheet isn't left with an
    // active viewport that is gone.
    if (sheet && sheet.activeViewport === this) sheet.activeViewport = null
    super.onDestroy(noRender)
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    // 'zoomToFull' has to stay first: the annotation scale takes the same list without its first
    // entry, since fitting makes sense for the view alone.
    const scales = [
      { value: 'zoomToFull', labelIntlId: 'noun.viewport.zoomToFull' },
      { value: CUSTOM, labelIntlId: 'noun.viewport.custom' },
      ...standardScales,
    ]
    const yesNo = { kind: 'switch' } as const
    // Centre and size are disabled because they follow the outline, which is changed by grips and
    // by moving.
    return [
      ...super.getProperty(),
      shapeGroup([
        ...pointItems('center.x', 'center.y', 'noun.property.circleCenterCoordinates', { disabled: true }),
        lengthItem('width', 'noun.width.default', { intlParams: { upper: true }, disabled: true }),
        lengthItem('height', 'noun.height.default', { intlParams: { upper: true }, disabled: true }),
      ]),
      {
        groupIntlId: 'noun.property.other',
        items: [
          { name: 'show', intlId: 'noun.viewport.show', ...yesNo },
          { name: 'clipped', intlId: 'noun.viewport.clipped', disabled: true, ...yesNo },
          { name: 'locked', intlId: 'noun.viewport.locked', ...yesNo },
          {
            name: 'annotationScale',
            intlId: 'noun.viewport.annotationScale',
            kind: 'select',
            options: scales.slice(1),
            reload: true,
          },
          {
            name: 'standardScale',
            intlId: 'noun.viewport.standardScale',
            kind: 'select',
            options: scales,
            reload: true,
          },
          { name: 'customScale', intlId: 'noun.viewport.customScale', kind: 'number', ...aboveZero, reload: true },
        ],
      },
    ]
  }

  override getPropertyByKey(key: string): unknown {
    const { center, annotationScale, customScale } = this.attrs
    if (key === 'center.z') return center.z ?? 0
    if (key === 'annotationScale') return isStandardScale(annotationScale) ? annotationScale : CUSTOM
    // Answered from the scale in use, so a customScale of 0.02 is shown as 0.02 even when
    // standardScale still holds 1. A value that isn't in the list appears as 'custom'.
    if (key === 'standardScale') return isStandardScale(customScale) ? Math.abs(customScale) : CUSTOM
    return super.getPropertyByKey(key)
  }

  override setProperty(key: string, value: unknown): void {
    // 'custom' is what the list shows for an unlisted scale, not a value to store, so choosing it
    // leaves everything as it is.
    if (value === CUSTOM) return
    const border = this.getBorderEntity()
    if (key === 'standardScale' && value === 'zoomToFull') {
      if (!border) return
      // Fits with the twist and takes over the whole view. standardScale is set to the fitted
      // scale, so the two agree.
      const view = this.fitted(border)
      this.replaceAttrs({ ...this.attrs, ...view, standardScale: view.customScale })
      return
    }
    const scale = Number(value)
    if (key === 'standardScale' || key === 'annotationScale' || key === 'customScale') {
      // Written this way round to turn away NaN as well, which is what text that is no number
      // becomes.
      if (!(scale > 0)) return
      // A height of 100 at scale 0.01 shows 10000 units. When the viewport has no height the
      // quotient is 0, and the former inner height is kept.
      const innerHeight = this.attrs.height / scale || this.attrs.innerHeight
      // Setting the annotation scale also sets the scale of the view, but setting the view's scale
      // leaves the annotation scale alone.
      const annotation = key === 'annotationScale' ? { annotationScale: scale } : {}
      this.replaceAttrs({ ...this.attrs, ...annotation, standardScale: scale, customScale: scale, innerHeight })
      return
    }
    super.setProperty(key, value)
    // Panels show what can still be done with the selection.
    if (key === 'locked') this._drawing.events.onCompleteSelect.dispatch([...this._drawing.selectSet.dataSet])
  }
}

export const isDbViewport = (object: unknown): object is DbViewport => object instanceof DbViewport
