import { EventManager } from '#common/events.ts'
import { UserError } from '#common/program/notify.ts'
import type { ExternalReference } from '#database/core/references/externalReferences.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { compareDrawingXref, comparedEntities } from '#database/entities/block/compare.ts'
import type { VelmoraEditor2d } from '../editor/velmoraEditor2d.ts'
import { DifferenceDisplay, differenceColors, type DifferencePart } from './difference.ts'
import { refuseChanges } from './readOnly.ts'
import { placesOf } from './referencePlaces.ts'
import { loadVersion, referencesIn, switchVersions } from './referenceVersions.ts'
import type { VelmoraApp } from './velmoraApp.ts'
import { type Differences, VersionView } from './versionView.ts'

export type CompareStage = 'discard' | 'save' | 'onlyXref'

/** Coordinates of different machines may differ by so much. */
const TOL = 1e-3

interface Comparison extends Differences {
  editor: VelmoraEditor2d
  /** Those that show some version of the compared drawing. */
  xrefs: ExternalReference[]
  currentId: string
  otherId: string
  display: DifferenceDisplay
  /** What both versions have. */
  same: DifferencePart
  parts: DifferencePart[]
  allowChanges(): void
}

/** Compares states of the open drawing, and of the drawings that it refers to. */
export class ComparisonApp {
  readonly versions: VersionView
  readonly changed = new EventManager()
  private current?: Comparison
  private isStarting = false
  /** Only the compared references are seen. */
  onlyXref = false

  constructor(private readonly app: VelmoraApp) {
    this.versions = new VersionView(app)
  }

  get comparing(): boolean {
    return this.isStarting || this.current !== undefined
  }
  get differences(): Differences | undefined {
    return this.current
  }

  /**
   * Shows at the place of the references how another version of their drawing differs from the one that they show.
   * Answers false when nothing refers to that drawing, or it shows this version already.
   */
  async startWork(xrefVersionsId: string): Promise<boolean> {
    const { editor, apiService } = this.app
    if (this.comparing || !editor) return false
    this.isStarting = true
    try {
      editor.cancelCmd()
      editor.drawing.selectSet.reset()
      const [versions, other] = await Promise.all([
        apiService.getVersions(xrefVersionsId),
        loadVersion(editor.drawing, xrefVersionsId),
      ])
      if (!other) throw new UserError('noun.version.unreadable')
      const ids = new Set([other.sourceDrawingId, ...versions.map(({ versionDrawingId }) => versionDrawingId)])
      ids.delete(xrefVersionsId)
      const manager = referencesIn(editor.drawing)
      const xrefs = manager.getExternalReferences().filter(({ attrs }) => ids.has(attrs.extractId))
      const currentId: string = xrefs[0]?.attrs.extractId ?? ''
      const shown = manager.externalReferenceDrawing.get(currentId)
      if (!shown || editor.destroyed) return false

      const own = comparedEntities(shown)
      const matches = compareDrawingXref(own, other.dataStore, undefined, TOL)
      const matched = new Set<DbEntity>(matches.flatMap(({ entity, compared }) => [entity, compared]))
      const isOdd = (entity: DbEntity) => !matched.has(entity)
      const [onlyShown, onlyOther] = [own.filter(isOdd), comparedEntities(other).filter(isOdd)]
      // A sheet shows the model through its viewports, which know nothing of a comparison.
      if (editor.drawing.activeLayoutIndex >= 0) editor.switchToLayout(-1)
      const places = placesOf(editor.drawing.entities(), ids)
      this.current = {
        editor,
        xrefs,
        currentId,
        otherId: xrefVersionsId,
        display: new DifferenceDisplay(editor),
        same: { entities: own.filter((entity) => matched.has(entity)), places },
        parts: [
          { entities: onlyShown, color: differenceColors.shown, places },
          { entities: onlyOther, color: differenceColors.other, places },
        ],
        shown: onlyShown.length,
        other: onlyOther.length,
        allowChanges: refuseChanges(this.app, editor),
      }
      this.show()
      return true
    } finally {
      this.isStarting = false
    }
  }

  private show(): void {
    const { current, onlyXref } = this
    if (!current) return
    if (onlyXref) current.display.show([current.same, ...current.parts], 1)
    else current.display.show(current.parts)
    this.changed.dispatch()
  }

  /** Keeps the version that is shown, takes the other one, or shows nothing but the references. */
  async stageHandle(stage: CompareStage): Promise<void> {
    const { current } = this
    if (!current) return
    if (stage === 'onlyXref') {
      this.onlyXref = !this.onlyXref
      this.show()
      return
    }
    this.clearData()
    if (current.editor.destroyed) return
    if (stage === 'discard') {
      // Nothing refers to it, so nobody would ever ask for it again.
      const manager = referencesIn(current.editor.drawing)
      const isUsed = manager.getExternalReferences().some(({ attrs }) => attrs.extractId === current.otherId)
      if (!isUsed) manager.externalReferenceDrawing.delete(current.otherId)
      return
    }
    const ids = new Set(current.xrefs.map(({ attrs }) => attrs.extractId as string))
    await switchVersions(current.editor, current.xrefs, new Map([...ids].map((id) => [id, current.otherId])))
  }

  /** Back to the drawing as it was: what others had hidden or locked was never touched. */
  private clearData(): void {
    this.current?.display.end()
    this.current?.allowChanges()
    this.current = undefined
    this.onlyXref = false
    this.changed.dispatch()
  }
}

/** There is one for the page, from the moment that somebody asks for it. */
export const comparisonOf = (app: VelmoraApp): ComparisonApp => (app.comparison ??= new ComparisonApp(app))
