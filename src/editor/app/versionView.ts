import { EventManager } from '#common/events.ts'
import { UserError } from '#common/program/notify.ts'
import { queueOf } from '#database/commit/requestTransaction.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { compareInSlices, compareSheets, sameSheet } from '#database/entities/block/compare.ts'
import type { VelmoraEditor2d } from '../editor/velmoraEditor2d.ts'
import { DifferenceDisplay, differenceColors } from './difference.ts'
import { openForReading } from './readOnly.ts'
import type { VelmoraApp } from './velmoraApp.ts'

/** How many things only one of two compared states has. */
export interface Differences {
  shown: number
  other: number
}

/** What of them lies in the model, or on one sheet. */
export interface DifferentSpace {
  /** Of the sheet. */
  name?: string
  /** Of the sheet in the state that is shown; -1 for the model, nothing for a sheet that only the other one has. */
  index?: number
  shown: readonly DbEntity[]
  other: readonly DbEntity[]
}

/**
 * Looks at versions of the open drawing. Each opens in an editor of its own over the one in which the user works; that
 * one stays as it is, and takes in what others did meanwhile when it is on top again.
 */
export class VersionView {
  readonly changed = new EventManager()
  private kept?: VelmoraEditor2d
  private allowChanges?: () => void
  private mode: DrawingMode = DrawingMode.edit
  private display?: DifferenceDisplay
  private stopFollowing?: () => void
  /** Where the compared states differ: in the model, then sheet by sheet. */
  spaces: readonly DifferentSpace[] = []
  /** The version on the screen; "" when that is the drawing itself. */
  versionId = ''

  constructor(private readonly app: VelmoraApp) {}

  /** The editor in which the user works, while he looks at versions. */
  get keptEditor(): VelmoraEditor2d | undefined {
    return this.kept
  }

  /** Sets the work aside. */
  async cacheData(): Promise<void> {
    const { app } = this
    const { editor } = app
    if (this.kept || !editor) return
    editor.cancelCmd()
    editor.drawing.selectSet.reset()
    this.kept = editor
    this.mode = app.editorMode
    app.editorMode = DrawingMode.read
    this.allowChanges = openForReading(app, editor)
    this.changed.dispatch()
    // What was drawn last belongs to the state that is compared or kept.
    await queueOf(editor.drawing).settle()
  }

  /** Shows the drawing again as it is now, for work. */
  async applyCacheData(): Promise<void> {
    const { app, kept } = this
    if (!kept) return
    await this.showKept()
    this.kept = undefined
    app.editorMode = this.mode
    this.allowChanges?.()
    this.allowChanges = undefined
    this.changed.dispatch()
  }

  /** The drawing itself, still for reading. */
  async showKept(): Promise<void> {
    this.clearCurrentRenderData()
    const { kept } = this
    if (kept && this.app.editor !== kept) await this.leaveFor(kept)
    this.versionId = ''
    this.changed.dispatch()
  }

  /** The editor on top goes, and the given one is seen. */
  private async leaveFor(next: VelmoraEditor2d): Promise<void> {
    const { app } = this
    const { editor } = app
    await app.switchEditor(next.id)
    if (editor && editor !== next) app.removeEditor(editor.id)
    app._canvasEditor = next.drawingView.canvasElement
    next.drawingView.onResize()
    next.drawingView.rerender()
  }

  /**
   * For what the server puts in the place of the drawing: once that is done, everything here goes and the drawing is
   * loaded anew. When it is refused all stays as it is.
   */
  async replace(work: (sessionId: string) => Promise<unknown>): Promise<void> {
    const { app, kept } = this
    if (!kept) return
    const { drawing } = kept
    // The drawing can't catch up with what comes now.
    const resume = queueOf(drawing).pause()
    try {
      await work(drawing.sessionMap.get(drawing.id ?? '') ?? '')
    } catch (error) {
      resume()
      throw error
    }
    this.clearCurrentRenderData()
    if (app.editor !== kept) app.removeEditor(kept.id)
    this.kept = undefined
    this.versionId = ''
    await app.reloadDrawingVersion(undefined, this.mode === DrawingMode.edit)
    this.changed.dispatch()
  }

  /** Without an answer of the server what was seen stays. */
  async openVersion(versionDrawingId: string): Promise<void> {
    const { app, kept } = this
    const before = app.editor
    if (!kept || !before || this.versionId === versionDrawingId) return
    this.clearCurrentRenderData()
    const { drawing, drawingView } = before
    const look = drawing.activeLayoutIndex < 0 && {
      twistAngle: drawingView.twistAngle,
      transform: drawingView.getTransform(),
    }
    try {
      const editor = await app.loadDrawing(versionDrawingId, undefined, { from: 'version', beside: true })
      if (!editor) return
      editor.versionId = versionDrawingId
      // The same part of the drawing, so that one sees what has changed there.
      if (look && editor.drawing.activeLayoutIndex < 0) {
        editor.drawingView.twistAngle = look.twistAngle
        editor.drawingView.setViewTransform(look.transform)
      }
    } catch (error) {
      if (app.editor !== before) await this.leaveFor(before)
      throw error
    }
    if (before !== kept) app.removeEditor(before.id)
    this.versionId = versionDrawingId
    this.changed.dispatch()
  }

  /** Shows in colours how another state differs from the one on the screen. */
  async startCompare(otherDrawingId: string): Promise<Differences> {
    this.clearCurrentRenderData()
    const { editor } = this.app
    const other = await editor?.createDrawing(otherDrawingId)
    if (!editor || !other) throw new UserError('noun.version.unreadable')
    const spaces = await differentSpaces(editor.drawing, other.drawing)
    this.spaces = spaces
    this.display = new DifferenceDisplay(editor)
    this.stopFollowing = editor.events.activeLayoutChanged.addEventListener(() => this.showSpace())
    const { activeLayoutIndex } = editor.drawing
    const places = spaces.flatMap(({ index }) => index ?? [])
    if (places.length && !places.includes(activeLayoutIndex)) editor.switchToLayout(places[0])
    this.showSpace()
    const sum = (side: 'shown' | 'other') => spaces.reduce((all, space) => all + space[side].length, 0)
    return { shown: sum('shown'), other: sum('other') }
  }

  /** The differences on the sheet that is shown, or in the model. */
  private showSpace(): void {
    const { display, spaces } = this
    const space = spaces.find(({ index }) => index === display?.editor.drawing.activeLayoutIndex)
    const parts = (['shown', 'other'] as const).map((side) => ({
      entities: [...(space?.[side] ?? [])],
      color: differenceColors[side],
    }))
    display?.show(parts)
    this.changed.dispatch()
  }

  clearCurrentRenderData(): void {
    if (!this.display) return
    this.stopFollowing?.()
    this.display.end()
    this.display = undefined
    this.spaces = []
    this.changed.dispatch()
  }

  get isComparing(): boolean {
    return this.display !== undefined
  }
}

async function differentSpaces(drawing: DbDrawing, other: DbDrawing): Promise<DifferentSpace[]> {
  const [shown, lacking] = [await compareInSlices(drawing, other), await compareInSlices(other, drawing)]
  const model = { index: -1, shown, other: lacking }
  const [onlyHere, onlyThere] = [compareSheets(drawing, other), compareSheets(other, drawing)]
  const sheets = drawing.layouts.map((sheet, index): DifferentSpace => {
    const twin = sameSheet(sheet, other)
    const there = (twin && onlyThere.get(twin)) ?? []
    if (twin) onlyThere.delete(twin)
    return { name: sheet.attrs.name, index, shown: onlyHere.get(sheet) ?? [], other: there }
  })
  const gone = [...onlyThere].map(([{ attrs }, entities]) => ({ name: attrs.name, shown: [], other: entities }))
  return [model, ...sheets, ...gone].filter(({ shown, other }) => shown.length + other.length)
}
