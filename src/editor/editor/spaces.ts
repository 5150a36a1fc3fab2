/*
 * Switches the canvas between the model and the sheets, and stores the view of each so that the
 * user returns to where he was. Showing a space sets the active layout, then restores its stored
 * view or zooms to its extent. Camera movements start a timer that saves the view once it rests,
 * and each commit checks whether the shown sheet still has its place. Saving files the view under
 * the sheet that is shown, so it has to happen before another one takes over.
 */
import { Disposers } from '#common/disposers.ts'
import { tell } from '#common/program/notify.ts'
import type { DbDrawing, LayoutLike } from '#database/core/drawing/drawing.ts'
import type { DbViewport } from '#database/entities/viewport/viewport.ts'
import { scaleOf } from '../view/camera.ts'
import type { GpuDrawingView } from '../view/gpuDrawingView.ts'
import type { LocalViewport, LocalViewports } from '../view/localViewports.ts'
import type { EditorEvents } from './events.ts'

interface SpacesEditor {
  readonly drawing: DbDrawing
  readonly drawingView: GpuDrawingView
  readonly events: Pick<EditorEvents, 'activeLayoutChanged'>
  cancelCmd(): void
  readMatrix(view: LocalViewport): void
}

/** How long the view has to stand still before it is remembered. */
const REMEMBER_DELAY = 500

/** The model and the sheets of a drawing: which of them is shown, and where the user was in each. */
export class EditorSpaces {
  /**
   * The sheet itself, not its index, which shifts when others are added or deleted; undefined
   * while the model is shown.
   */
  private shown?: LayoutLike
  private remembering?: ReturnType<typeof setTimeout>
  private readonly disposers = new Disposers()

  constructor(
    private readonly editor: SpacesEditor,
    private readonly local: LocalViewports,
  ) {
    const { drawing, drawingView: view } = editor
    this.disposers
      .add(view.viewEvents.canvasTransformChanged.addEventListener(() => this.remember()))
      .add(
        drawing.events.onChangeActiveViewport.addEventListener((viewport) => {
          const last = this.local.currentViewport((viewport as DbViewport).id)
          if (last) view.sheet.setViewportData(viewport as DbViewport, last)
        }),
      )
      .add(
        drawing.events.onCompleteCommit.addEventListener(() => {
          this.followSheets()
          view.sheetWork.followModelView()
        }),
      )
    // The sheet of the last session may be gone. The index is then -1 and the model stays.
    const last = local.activeId ? drawing.layouts.findIndex(({ id }) => id === local.activeId) : -1
    if (last >= 0) this.show(last)
    else view.sheetWork.showModelAxes()
  }

  switchTo(index: number): void {
    const { drawing, drawingView: view } = this.editor
    // An index of -1 means the model; any other without a layout is ignored, as is the space
    // already shown.
    if (index === drawing.activeLayoutIndex || (index !== -1 && !drawing.layouts[index])) return
    // The view must be stored while the old space is still the shown one, or it would be filed
    // under the new sheet.
    this.save()
    // A command can't go on in another space.
    this.editor.cancelCmd()
    drawing.selectSet.reset()
    view.sheetWork.hide()
    this.show(index)
    // The model is still there: sheets show it as well.
    if (this.shown) drawing.rerender(this.shown.entities())
    else view.rerender(true)
    // Nothing waits for this: if it fails, the switch stands and only a warning is logged.
    view.newActiveViewport().catch((error) => console.warn(error))
  }

  private show(index: number): void {
    const { editor, local } = this
    const { drawing, drawingView: view } = editor
    // Has to come first, because activeLayout is looked up by this index.
    drawing.activeLayoutIndex = index
    const layout = drawing.activeLayout
    this.shown = layout
    local.activeId = layout?.id ?? null
    drawing.updateAttrs((draft) => {
      draft.activeId = layout?.id
    }, true)
    view.spaceChanged()
    view.sheetWork.showModelAxes()
    // An undefined id asks for the view of the model, so a sheet without an id must not ask, and
    // is zoomed to its extent.
    const last = layout && !layout.id ? undefined : local.currentViewport(layout?.id)
    if (last) editor.readMatrix({ ...last, twistAngle: -view.twistAngle })
    else view.zoomExtent()
    editor.events.activeLayoutChanged.dispatch(layout ?? null)
  }

  /** Colleagues delete and add sheets, and the drawing knows the shown one by its place only. */
  private followSheets(): void {
    const { drawing } = this.editor
    if (drawing.activeLayout === this.shown) return
    // If sheet 2 is shown and sheet 0 is deleted, it is found again at 1; only the index changes
    // and nothing is redrawn. A result of -1 means that the shown sheet itself is gone.
    const index = this.shown ? drawing.layouts.indexOf(this.shown) : -1
    if (index >= 0) {
      drawing.activeLayoutIndex = index
      return
    }
    tell('tips.sheetDeleted', { name: this.shown?.attrs.name }, 'warning')
    this.switchTo(-1)
  }

  /** One timer for a whole movement: setting one is dear for something that happens in every frame. */
  private remember(): void {
    this.remembering ??= setTimeout(() => this.rememberAtRest(), REMEMBER_DELAY)
  }

  private rememberAtRest(): void {
    // A view that has stood still for 200 ms gets another 300 ms. The new timer takes the old
    // one's place in the field, so movements meanwhile start no second one.
    const left = REMEMBER_DELAY - this.editor.drawingView.standsFor
    if (left > 1) this.remembering = setTimeout(() => this.rememberAtRest(), left)
    else this.save()
  }

  private save(): void {
    // Switching and ending save at once, so a waiting timer is dropped. Emptying the field lets
    // the next movement start a new one.
    clearTimeout(this.remembering)
    this.remembering = undefined
    const view = this.editor.drawingView
    const { a, b, c, d, tx, ty } = view.getTransform()
    const { width, height } = view.canvasSize
    // The height is in drawing units: a canvas 800 high at scale 2 shows 400.
    const stored = {
      matrix: { a, b, c, d, tx, ty },
      center: view.pointInCanvas({ x: width / 2, y: height / 2 }),
      height: height / scaleOf({ a, b, c, d, tx, ty }),
    }
    this.local.setViewport(stored, this.shown?.id)
    view.sheet.syncViewports(this.local)
  }

  end(): void {
    // Stores a last movement whose timer has not run out yet.
    this.save()
    this.disposers.clear()
  }
}
