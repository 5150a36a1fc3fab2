import { AngleUnitEnum, getDegreeToParser } from '#common/numbers/angleUnits.ts'
import { getDecimalToParser } from '#common/numbers/linearUnits.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { mergeExtents } from '#geometry/base/bboxMath.ts'
import type { Bbox, MatrixRecord } from '#geometry/base/types.ts'
import { BlockEditing } from './blockEditing.ts'
import * as blocks from '../tables/blocks.ts'
import { getSmallestWrapperBbox } from './boxes.ts'
import * as copies from '../references/copies.ts'
import { DbDataStore } from './dataStore.ts'
import { DrawingContent } from './drawingContent.ts'
import { DbExternalReferenceManager } from '../references/externalReferences.ts'
import type { DrawingAttrs, DrawingOptions, ExternalReferences, LayoutLike, SystemVariable } from './drawingTypes.ts'
import { boxesMeet, type DbEntity } from '../objects/entity.ts'
import type { ImageRecord } from './dataStore.ts'
import { HatchPatternTable } from '../tables/hatchPatterns.ts'
import type { DbLayer, LayerAttrs } from '../tables/layer.ts'
import { type LineTypePreview, lineTypeMap, lineTypeMapToPreview } from '../tables/lineTypes.ts'
import * as loading from './loading.ts'
import type { DbObject } from '../objects/object.ts'
import { DbProject } from '../tables/project.ts'
import type { ObjectAttrs } from '../objects/record.ts'
import * as styles from '../tables/standardStyles.ts'
import * as redraw from '../tables/styleRedraw.ts'
import { enterTable, leaveTable } from '../tables/tables.ts'
import * as textStyles from '../tables/textStyles.ts'
import { isFrameRecord } from '../objects/typeNames.ts'
import { DbUCS } from '../tables/ucs.ts'
import { MSR_STYLE } from '../tables/udo.ts'
import * as walk from '../objects/walk.ts'

export type * from './drawingTypes.ts'

/** One open drawing. What it does stands in modules of their own; the members here are the doors to them. */
export class DbDrawing extends DrawingContent {
  override externalReferenceManager?: ExternalReferences = new DbExternalReferenceManager(this)

  protected override initProject(attrs: ObjectAttrs | null): void {
    this.project = new DbProject(attrs ?? {}, this)
    this.project.setActiveDrawing(this)
  }

  // ----- loading -----

  static async openDrawing(
    attrs: DrawingAttrs,
    projectAttrs: ObjectAttrs | null,
    isLoadFont = true,
    symbols: (ObjectAttrs & { id: string })[] = [],
    options?: DrawingOptions,
  ): Promise<DbDrawing> {
    const drawing = new DbDrawing(loading.withoutContent(attrs), projectAttrs, options)
    for (const record of symbols) drawing.addSymbol(record.id, record)
    await drawing.loadDrawing(attrs, projectAttrs, isLoadFont)
    return drawing
  }

  loadDrawing(
    attrs: DrawingAttrs,
    projectAttrs?: ObjectAttrs | null,
    isLoadFont = true,
    entitiesMatrix?: loading.MatrixMap | null,
  ): Promise<void> {
    return loading.loadDrawing(this, attrs, projectAttrs, isLoadFont, entitiesMatrix)
  }

  initData(_attrs?: DrawingAttrs, projectAttrs: ObjectAttrs | null = null): void {
    this.initProject(projectAttrs)
    this.modelEntities = []
    this.layers = []
    this.layerMap.clear()
    this.layerGroups = []
    this.extracts = []
    this.groups = []
    this.layouts = []
    this.viewports = []
    this.textStyles = []
    this.textStyleMap.clear()
    this.dimensionStyles = []
    this.mLeaderStyles = []
    this.tableStyles = []
    this.plotSettings = []
    this.UCSs = []
    this.UDOs = []
    this.dimAssocs = []
    this.lineTypes = new Map()
    this.hatchPatterns = new HatchPatternTable()
    this.childrenChange()
  }

  loadDrawingWithoutLoadingFont(
    entitiesMatrix?: loading.MatrixMap | null,
    zeroLayer?: DbLayer,
    attrs?: DrawingAttrs,
  ): void {
    loading.loadContent(this, attrs, entitiesMatrix, zeroLayer)
  }
  /** For a drawing that is only looked at beside another one, in which somebody works. */
  loadInSlices(entitiesMatrix?: loading.MatrixMap | null): Promise<void> {
    return loading.loadContentInSlices(this, undefined, entitiesMatrix)
  }
  handleEntitiesMatrix(entitiesMatrix?: loading.MatrixMap | null): void {
    loading.handleEntitiesMatrix(this, entitiesMatrix)
  }
  loadLayout(layout: LayoutLike): void {
    loading.loadLayout(this, layout)
  }
  loadLayers(layers: DbLayer[], parentName?: string): void {
    loading.loadLayers(this, layers, parentName)
  }
  /** Takes over layers that others keep, such as those of the project. */
  mergeLayers(records: LayerAttrs[]): void {
    this.loadLayers(records.filter(({ id }) => !this.hasObject(id)).map((record) => this.createLayer(record)))
  }
  iterateEntities(attrs: ObjectAttrs): Generator<[typeName: string, records: ObjectAttrs[]]> {
    return loading.iterateEntities(this, attrs)
  }
  loadLineTypes(records?: ObjectAttrs | ObjectAttrs[] | null): void {
    loading.loadLineTypes(this, records)
  }
  loadTextStyles(records?: ObjectAttrs | ObjectAttrs[] | null): void {
    loading.loadTextStyles(this, records)
  }
  loadHatchPatterns(records?: ObjectAttrs | ObjectAttrs[] | null): void {
    loading.loadHatchPatterns(this, records)
  }
  loadDimensionStyles(records?: ObjectAttrs | ObjectAttrs[] | null): void {
    loading.loadTable(this, this.dimensionStyles, records, ObjectNameEnum.DimensionStyle)
  }
  loadmLeaderStyles(records?: ObjectAttrs | ObjectAttrs[] | null): void {
    loading.loadTable(this, this.mLeaderStyles, records, ObjectNameEnum.MLeaderStyle)
  }
  loadTableStyles(records?: ObjectAttrs | ObjectAttrs[] | null): void {
    loading.loadTable(this, this.tableStyles, records, ObjectNameEnum.TableStyle)
  }
  loadLayerGroups(records?: ObjectAttrs | ObjectAttrs[] | null): void {
    loading.loadTable(this, this.layerGroups, records, ObjectNameEnum.LayerGroup)
  }
  loadExternalReferenceToDrawing(data: {
    drawing: DrawingAttrs
    entityMatrixMap?: loading.MatrixMap
  }): Promise<DbDrawing> {
    const drawing = new DbDrawing(loading.withoutContent(data.drawing), null, this.options)
    return loading.loadReferencedDrawing(this, drawing, data)
  }
  setParentDrawing(host: DbDrawing): void {
    this.parentDrawing = host
  }

  initDrawingWithStandards(): void {
    styles.initDrawingWithStandards(this)
  }
  createDimensionStyle(attrs: ObjectAttrs, addToTable = false): DbObject {
    return styles.createTableObject(this, ObjectNameEnum.DimensionStyle, attrs, addToTable)
  }
  createMLeaderStyle(attrs: ObjectAttrs, addToTable = false): DbObject {
    return styles.createTableObject(this, ObjectNameEnum.MLeaderStyle, attrs, addToTable)
  }
  createPlotSetting(attrs: ObjectAttrs, addToTable = false): DbObject {
    return styles.createTableObject(this, ObjectNameEnum.PlotSetting, attrs, addToTable)
  }
  destroyDimensionStyle(style: DbObject): void {
    leaveTable(this, style)
  }
  addViewport(viewport: DbObject): void {
    enterTable(this, viewport)
  }
  getStandardDimension(): DbObject {
    return styles.getStandardDimension(this)
  }
  getStandardTable(): DbObject {
    return styles.getStandardTable(this)
  }
  getStandardStyleAttrs(list: DbObject[], typeName?: string): ObjectAttrs {
    return styles.getStandardStyleAttrs(this, list, typeName)
  }
  getDimensionCollection() {
    return styles.getDimensionCollection(this)
  }
  getDimensionInfoById<Info extends DbObject>(styleId: string | undefined, typeName?: string): Info {
    return styles.getDimensionInfoById(this, styleId, typeName)
  }
  getMLeaderCollection() {
    return styles.getMLeaderCollection(this)
  }
  getTableCollection() {
    return styles.getTableCollection(this)
  }
  getTextCollection() {
    return styles.getTextCollection(this)
  }
  getTextStyleById(id: string | undefined): DbObject | undefined {
    return textStyles.getTextStyleById(this, id)
  }
  getStandardTextStyle(): DbObject | undefined {
    return textStyles.getStandardTextStyle(this)
  }
  getStandardTextStyleId(): string | undefined {
    return this.getStandardTextStyle()?.selId
  }
  get currentTextStyle(): DbObject | undefined {
    return textStyles.getCurrentTextStyle(this)
  }
  getCurrentTextStyleId(): string | undefined {
    return this.currentTextStyle?.selId
  }
  createTempTextStyle(attrs: ObjectAttrs): DbObject {
    return textStyles.createTempTextStyle(this, attrs)
  }
  addTextStyle(style: DbObject): void {
    textStyles.addTextStyle(this, style)
  }
  destroyTextStyle(style: DbObject): void {
    textStyles.destroyTextStyle(this, style)
  }
  checkUsingTextStyle(id?: string): boolean {
    return textStyles.checkUsingTextStyle(this, id)
  }
  getStandardMLeader(): DbObject | null {
    return styles.getStandardMLeader(this)
  }

  override toJSON(onlyChangedKeys = false): DrawingAttrs {
    const record = super.toJSON(onlyChangedKeys)
    for (const key of [
      'layers',
      'layerGroups',
      'textStyles',
      'dimensionStyles',
      'mLeaderStyles',
      'tableStyles',
    ] as const)
      if (this[key].length) record[key] = this[key].map((object) => object.toJSON())
    if (this.attrs.standardLayer) record.standardLayer = this.attrs.standardLayer
    return record
  }

  /** What the server says of the drawing with every batch. */
  setServerState(revision: number, lastUpdate?: string): void {
    this.revision = revision
    const known = (record?: DrawingAttrs) =>
      record && { ...record, revision, ...(lastUpdate === undefined ? {} : { lastUpdate }) }
    this._originAttrs = known(this._originAttrs)
    this._tempAttrs = known(this._tempAttrs)
  }

  // ----- questions -----

  get activeLayers(): DbLayer[] {
    const found = new Set<DbLayer>()
    for (const entity of this.selectSet.dataSet) {
      const layer = this.layerMap.get(entity.attrs.layerId ?? '')
      if (layer) found.add(layer)
    }
    return [...found]
  }

  needUpdateByLayer(
    model: DbEntity,
    layerIdSet: ReadonlySet<string>,
    zeroLayer: boolean,
    extractIds: string[],
  ): boolean {
    return redraw.needUpdateByLayer(model, layerIdSet, zeroLayer, extractIds)
  }
  updateDimensionStyle(style: DbObject): void {
    redraw.updateDimensionStyle(this, style)
  }
  checkUsingDimensionStyle(id: string): boolean {
    return redraw.checkUsingDimensionStyle(this, id)
  }
  /** Points are drawn anew when the scale of the view changes: each notes the one that it was drawn for. */
  getPoints(): DbEntity[] {
    return this.getModelsByTypeName(ObjectNameEnum.Point)
  }
  getMleaders(): DbEntity[] {
    return this.getModelsByTypeName(ObjectNameEnum.MLeader)
  }
  refreshMLeaderStyle(): void {
    redraw.refreshMLeaderStyle(this)
  }
  /** Styles of roughness symbols are settings of the drawing. */
  get msrStyles(): DbObject[] {
    return this.getUdosByType(MSR_STYLE)
  }
  get currentMSRStyle(): DbObject | undefined {
    return this.msrStyles.find((style) => style.attrs.isCurrent)
  }
  updateMSRStyle(_style: DbObject): void {
    redraw.updateMSRStyle(this)
  }
  updateMLeaderStyle(style: DbObject): void {
    redraw.updateMLeaderStyle(this, style)
  }
  updateTextStyle(style: DbObject): void {
    redraw.updateTextStyle(this, style)
  }
  updateTextStyleRelateEntity(styleIds: Iterable<string>): void {
    redraw.updateTextStyleRelateEntity(this, styleIds)
  }

  isFrameAttrs(attrs: ObjectAttrs): boolean {
    return isFrameRecord(this, attrs)
  }
  getFrames(frameAttrs: ObjectAttrs[]): { frame: ObjectAttrs; parent: DbObject }[] {
    return [this as DbObject, ...this.layouts].flatMap((parent) => {
      const frame = parent.attrs.template && frameAttrs.find((f) => f.id === parent.attrs.template)
      return frame ? [{ frame, parent }] : []
    })
  }
  countExtractUseNum(): void {
    walk.countExtractUseNum(this)
  }
  findNestedExtracts(extractId: string): Set<string> {
    return walk.findNestedExtracts(this, extractId)
  }
  findBlockRefExtracts(blockRef: DbEntity, extractIds: Set<string> = new Set(), symbolId = false): Set<string> {
    return walk.findBlockRefExtracts(blockRef, extractIds, symbolId)
  }
  buildFlatExtractHierarchy(extract: DbObject, extractIds: Set<string>): void {
    walk.buildFlatExtractHierarchy(this, extract as DbObject & { entities(): DbEntity[] }, extractIds)
  }

  /** Those inside blocks and arrays as well, each container after its content. */
  getAllEntities(): DbEntity[] {
    return [...walk.iterateAllEntities(this.entities())]
  }
  /** What lies in the part that the view shows. */
  getCurrentViewEntities(): DbEntity[] {
    const box = this.viewBox?.()
    return box ? this.activeEntities.filter((entity) => boxesMeet(entity.bbox(), box)) : this.activeEntities
  }
  bbox(): Bbox {
    return mergeExtents(this.entities().map((e) => e.bbox()))
  }
  static getSmallestWrapperBbox(entities: Iterable<DbEntity>): Bbox {
    return getSmallestWrapperBbox(entities)
  }

  /** The variables that apply to a drawing, also to a referenced one. */
  getParentDrawingSystemVariable(drawingId: string | undefined = this.id): SystemVariable {
    const referenced =
      drawingId === this.id ? undefined : this.externalReferenceManager?.externalReferenceDrawing.get(drawingId ?? '')
    return referenced?.attrs.systemVariable ?? this.systemVariable
  }

  getAngleUnitStr(degree: number, addDegreeSymbol = false): string {
    const { angleUnits, anglePrecision = 0, angleDir, angleBase } = this.systemVariable
    const text = getDegreeToParser(angleUnits)(degree, anglePrecision, angleDir, angleBase)
    return addDegreeSymbol && (angleUnits ?? AngleUnitEnum.Degree) === AngleUnitEnum.Degree ? `${text}°` : text
  }
  getLinearUnitStr(length: number): string {
    const { linearUnits, linearPrecision = 2 } = this.systemVariable
    return String(getDecimalToParser(linearUnits)(length, linearPrecision))
  }

  getCurrentViewPort(): DbObject {
    const layout = this.activeLayout
    if (!layout) return this.viewports[0] ?? this.createDefViewport()
    return (
      layout.activeViewport ??
      layout.viewports.find((v) => (v as DbObject & { isNameActive?(): boolean }).isNameActive?.()) ??
      (layout as LayoutLike & { createViewport(): DbObject }).createViewport()
    )
  }
  createDefViewport(): DbObject {
    const viewport = this.createTempEntity<DbObject & { setDefaultAttrs?(): void }>(ObjectNameEnum.Viewport, {
      name: '*Active',
      parent_id: this.id,
    })
    viewport.setDefaultAttrs?.()
    return viewport
  }
  /** A named system says so itself; the unnamed one is a record in the viewport. */
  getCurrentUCS(): DbUCS | undefined {
    const named = (this.UCSs as DbUCS[]).find(({ attrs }) => attrs.isCurrent)
    if (named) return named
    const { ucs } = this.getCurrentViewPort().attrs
    if (typeof ucs === 'string') return this.getObject(ucs) as DbUCS | undefined
    return ucs?.isCurrent ? new DbUCS({ ...ucs }, this) : undefined
  }

  // ----- blocks and symbols -----

  createExtract<T extends DbObject = DbObject>(attrs: ObjectAttrs): T {
    return this.createObject<T>(ObjectNameEnum.Extract, { parent_id: this.id, ...attrs })
  }
  createTempExtract<T extends DbObject = DbObject>(attrs: ObjectAttrs): T {
    return this.createTempEntity<T>(ObjectNameEnum.Extract, { parent_id: this.id, ...attrs })
  }
  addExtract(definition: DbObject): void {
    blocks.addExtract(this, definition)
  }
  removeExtract(definition: DbObject): void {
    blocks.removeExtract(this, definition)
  }
  /** The references in the host drawing that show this one. */
  getUseSelfBlocks(): DbEntity[] {
    return this.parentDrawing && this.id ? blocks.getUseSelfBlocks(this.parentDrawing, this.id) : []
  }
  addSymbol(id: string, record: ObjectAttrs): DbObject | undefined {
    return blocks.addSymbol(this, id, record)
  }
  getSymbol(id: string | undefined): DbObject | undefined {
    return id ? this.dataStore.getSymbol(id) : undefined
  }

  addImage(href: string, record: ImageRecord): void {
    this.dataStore.addImage(href, record)
  }

  // ----- copies -----

  getBlockEntities(extractId: string): DbEntity[] {
    const extract = this.getObject(extractId) as (DbObject & { entities?(): DbEntity[] }) | undefined
    return (extract?.entities?.() ?? []).map((e) => this.createPreviewEntity(e.typeName, e.toJSON()))
  }
  createPreviewEntityIncludeChild(entity: DbEntity): DbEntity {
    return copies.createPreviewEntityIncludeChild(this, entity)
  }
  cloneEntities(entities: DbEntity[], parent: DbEntity): DbEntity[] {
    return copies.cloneEntities(this, entities, parent)
  }
  /** A drawing that shares this one's tables and shows its own entities: for previews. */
  shadowClone(): DbDrawing {
    const copy = new DbDrawing({ ...this.attrs }, null, this.options)
    copies.shareTables(this, copy)
    copy.lineTypes = this.lineTypes
    copy.cloneCaches(this.caches)
    return copy
  }

  // ----- parking during a comparison of versions -----

  clearData(): void {
    this.childrenChange()
    this.udosByType.clear()
    this.modelEntities = []
    this.layers = []
    this.layerMap.clear()
    this.layerGroups = []
    this.extracts = []
    this.layouts = []
    this.viewports = []
    this.lineTypes = new Map()
    this.dataStore = new DbDataStore(this)
    this.externalReferenceManager = new DbExternalReferenceManager(this)
    this.layersChanged()
  }
  cacheData(cacheDrawing: DbDrawing): void {
    this.handData(cacheDrawing)
    cacheDrawing.revision = this.attrs.revision ?? 0
    cacheDrawing.attrs = { ...this.attrs }
  }
  applyCacheData(cacheDrawing: DbDrawing): void {
    cacheDrawing.handData(this)
    this.revision = cacheDrawing.attrs.revision ?? 0
    this.attrs = cacheDrawing.attrs
  }
  private handData(target: DbDrawing): void {
    target.childrenChange()
    target.udosByType.clear()
    target.modelEntities = this.modelEntities
    target.lineTypes = this.lineTypes
    target.layerMap.clear()
    for (const [id, layer] of this.layerMap) target.layerMap.set(id, layer)
    for (const key of ['layers', 'layerGroups', 'extracts', 'layouts', 'viewports'] as const)
      target[key] = this[key] as never
    target.dataStore = this.dataStore
    target.externalReferenceManager = this.externalReferenceManager
    target.transactionQueue = this.transactionQueue
    target.zeroLayer = this.zeroLayer
    target.layersChanged()
  }

  // ----- editing a block in place -----

  readonly blockEditing = new BlockEditing(this)
  get editingBlockRef(): DbEntity | undefined {
    return this.blockEditing.editingBlockRef
  }
  get editingOriginBlockRef(): DbEntity | undefined {
    return this.blockEditing.editingOriginBlockRef
  }
  set editingOriginBlockRef(reference: DbEntity | undefined) {
    this.blockEditing.editingOriginBlockRef = reference
  }
  get editingExtractId(): string {
    return this.blockEditing.editingExtractId
  }
  get editingExtractMatrix(): MatrixRecord | undefined {
    return this.blockEditing.editingExtractMatrix
  }
  set editingExtractMatrix(matrix: MatrixRecord | undefined) {
    this.blockEditing.editingExtractMatrix = matrix
  }
  get editingBlockEntities(): DbObject[] {
    return [...this.blockEditing.entities.values()]
  }
  get editingAddEntityMap(): Map<string, DbObject> {
    return this.blockEditing.added
  }
  startEditBlock(blockRef: DbEntity): void {
    this.blockEditing.start(blockRef)
  }
  stopEditBlock(): void {
    this.blockEditing.stop()
  }
  addEditingBlockEntity(object: DbObject): void {
    this.blockEditing.add(object)
  }
  removeEditingBlockEntity(object: DbObject): void {
    this.blockEditing.remove(object)
  }
  isEntityInEditingBlock(entity: DbEntity): boolean {
    return this.blockEditing.has(entity)
  }

  // ----- pictures of line types -----

  async getSysLineTypePreview(width = 120, height = 30): Promise<LineTypePreview[]> {
    const { store } = this.options
    const file = this.systemVariable.lineFileType ?? ''
    const known =
      (await store?.get('lineFileType')) === file
        ? await store?.get<LineTypePreview[]>('sysLineTypePreview')
        : undefined
    if (known) return known
    const made = lineTypeMapToPreview(lineTypeMap, this.getLineTypeMap(), this, width, height)
    void store?.set('sysLineTypePreview', made)
    void store?.set('lineFileType', file)
    return made
  }
  async getDrawingLineTypePreview(width = 120, height = 30): Promise<LineTypePreview[]> {
    const own = this.getLineTypeMap()
    const system = await this.getSysLineTypePreview(width, height)
    return [...system.filter((p) => !own.has(p.attrs.name)), ...lineTypeMapToPreview(own, own, this, width, height)]
  }
}
