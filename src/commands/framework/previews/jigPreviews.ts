import type { EventManager } from '#common/events.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'
import type { CommandAttrs } from '#editor/ports.ts'
import { AssociatedDimensions } from './associatedDimensions.ts'
import { GripPreview } from './gripPreview.ts'
import type { EditorHost, ViewHost } from '../host.ts'
import type { InputPort } from '../input/inputPort.ts'
import { ModelContainer } from './modelContainer.ts'
import { PreviewSet } from './previewSet.ts'
import { BaseStatus } from '../stages/status.ts'

const ORIGIN = { x: 0, y: 0 }

/** What a jig needs of its command. */
export interface JigOwner {
  readonly editor: EditorHost
  readonly view: ViewHost
  readonly drawing: DbDrawing
  readonly attrs: CommandAttrs
  readonly endEvent: EventManager
  readonly jig?: JigPreviews
  readonly resetSelectSetIfExceedLimit: boolean
  readonly clearPreviewWhenEnded: boolean
  readonly clearPreviewWhenCancelled: boolean
  readonly pressShiftToSwitchOrtho: boolean
  onStart(): void
  onEnd(data?: any): void | Promise<unknown>
  onCancel(): void
  cancel(): void
  /** The jig has ended: panels close and the editor forgets the command. */
  settle(data?: unknown): void
}

/** Where a jig stands, and what it shows of the result before there is one. */
export abstract class JigPreviews extends BaseStatus {
  cmd?: JigOwner
  readonly attrs: CommandAttrs
  readonly editor: EditorHost
  readonly view: ViewHost
  readonly drawing: DbDrawing
  readonly intl: EditorHost['intl']
  readonly inputViewController: InputPort
  readonly previews: PreviewSet
  /** Shows what is moved or copied. */
  readonly modelContainer: ModelContainer
  readonly associatedDimensions: AssociatedDimensions
  readonly gripPreview: GripPreview

  constructor(attrs: CommandAttrs & { cmd: JigOwner }) {
    super()
    const { cmd } = attrs
    this.cmd = cmd
    this.attrs = attrs
    this.editor = cmd.editor
    this.view = cmd.view
    this.drawing = cmd.drawing
    this.intl = cmd.editor.intl
    this.inputViewController = cmd.editor.inputViewController
    this.previews = new PreviewSet(this.drawing)
    this.modelContainer = new ModelContainer(this.view)
    this.associatedDimensions = new AssociatedDimensions(this.drawing)
    this.gripPreview = new GripPreview(this.drawing)
  }

  setPreviewEntity(...args: Parameters<PreviewSet['setPreviewEntity']>) {
    return this.previews.setPreviewEntity(...args)
  }
  setPreviewEntities(...args: Parameters<PreviewSet['setPreviewEntities']>) {
    return this.previews.setPreviewEntities(...args)
  }
  addPreviewEntities(...args: Parameters<PreviewSet['addPreviewEntities']>) {
    return this.previews.addPreviewEntities(...args)
  }
  setPreviewEntityTuple(...args: Parameters<PreviewSet['setPreviewEntityTuple']>) {
    return this.previews.setPreviewEntityTuple(...args)
  }
  /**
   * An object that the jig builds up and may hand over in the end, so it looks as it will in the drawing. With `ucs` its
   * coordinates count in the user's system; with `drawingRatio` it has the size that suits the scale of the drawing.
   */
  createJigPreviewEntity<E extends DbEntity = DbEntity>(
    typeName: string,
    attrs: EntityAttrs,
    { ucs = false, drawingRatio = false } = {},
  ): E {
    const made = this.drawing.createPreviewEntity<E & { drawingRatioChange?(ratio: number): void }>(typeName, attrs)
    if (drawingRatio) made.drawingRatioChange?.(this.editor.systemSetting.globalScale)
    const entity = ucs ? this.placeInUcs(made) : made
    this.previews.keep(entity)
    return entity as E
  }
  private placeInUcs(entity: DbEntity): DbEntity {
    const { coordinate } = this.view
    const [o, x, y] = [ORIGIN, { x: 1, y: 0 }, { x: 0, y: 1 }].map((point) => coordinate.getWCSPoint(point))
    const axes = { a: x.x - o.x, b: x.y - o.y, c: y.x - o.x, d: y.y - o.y, tx: o.x, ty: o.y }
    return (entity.placeBy ? entity.placeBy(axes) : entity.transformBy(axes)) ?? entity
  }
  addEntitiesToPreviewContainer(entities: readonly DbEntity[]): void {
    this.modelContainer.setChildren(entities)
    this.associatedDimensions.collect(entities)
  }
  getAssociatedDimensions() {
    return this.associatedDimensions.all
  }
  updateAssociatedDimensionPreviews(transform: (copy: DbEntity, origin: DbEntity) => void): void {
    this.associatedDimensions.preview(transform)
  }
  /** What is selected so far. */
  get moveEntities(): DbEntity[] {
    return this.drawing.selectSet.data
  }
  get acquireSelectionSetPreviews(): DbEntity[] {
    return this.drawing.selectSet.data
  }
  rerender(): void {
    this.view.rerender()
  }

  /** The result as it will be, with grips by which the user shapes it. */
  get acquireGripPointPreview(): DbEntity | undefined {
    return this.gripPreview.entity
  }
  set acquireGripPointPreview(entity: DbEntity | undefined) {
    this.gripPreview.entity = entity
    this.rerender()
  }
  get gripPointIcons() {
    return this.gripPreview.icons
  }
  get editingGripPointIndex(): number {
    return this.gripPreview.editingIndex
  }
  cancelGripPointEdit(): boolean {
    return this.gripPreview.cancel()
  }

  clearPreviews(): void {
    this.previews.clear()
    this.modelContainer.clear()
    this.associatedDimensions.clear()
    this.gripPreview.entity = undefined
  }
}
