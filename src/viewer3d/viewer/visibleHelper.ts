import { nextFrame } from '#common/slices.ts'
import { Command, type CommandManager } from './commandManager.ts'
import type { ViewerEventBus } from './events.ts'
import type { SceneView } from './sceneView.ts'

/** Hides these parts; taken back, it shows them again. */
export class ShowHideCommand extends Command {
  constructor(showHideFunc: (ids: readonly string[], visible: boolean) => void, { modelIds }: { modelIds: string[] }) {
    super({ executeFn: () => showHideFunc(modelIds, false), undoFn: () => showHideFunc(modelIds, true) })
  }
}

/** Shows everything; taken back, it hides what was hidden. */
export class RestoreDisplayCmd extends Command {
  constructor(changeShowFunc: (hidden: readonly string[]) => void, hiddenList: readonly string[]) {
    super({ executeFn: () => changeShowFunc([]), undoFn: () => changeShowFunc(hiddenList) })
  }
}

/** Leaves only what is selected. */
export class IsolationCmd extends Command {
  constructor(
    { showSelects, restoreHidden }: Record<'showSelects' | 'restoreHidden', (ids: readonly string[]) => void>,
    { hiddenList, selectList }: Record<'hiddenList' | 'selectList', readonly string[]>,
  ) {
    super({ executeFn: () => showSelects(selectList), undoFn: () => restoreHidden(hiddenList) })
  }
}

/** Which parts are shown, and the steps back. */
export class VisibleHelper {
  private isWaiting = false

  constructor(
    private readonly sceneView: SceneView,
    private readonly events: ViewerEventBus,
    private readonly commands: CommandManager,
  ) {}

  /** The parts that are hidden now; a new list each time. */
  get hiddenSolid(): readonly string[] {
    return [...this.sceneView.meshDataMap.values()].filter(({ visible }) => !visible).map(({ id }) => id)
  }

  /** Shows or hides one part or all. Gives how it was before. */
  changeSolidVisible(id: string | undefined, visible: boolean, isAll = false, fireEvent = true): boolean {
    const { meshDataMap } = this.sceneView
    if (!isAll) {
      const before = meshDataMap.get(id ?? '')?.visible ?? false
      this.sceneView.setBatchedMeshVisible(id ?? '', visible)
      void this.collectHidddenSolid(fireEvent)
      return before
    }
    let before = false
    for (const part of meshDataMap.values()) {
      before = part.visible
      this.sceneView.setBatchedMeshVisible(part.id, visible)
    }
    void this.collectHidddenSolid(fireEvent)
    return before
  }

  /** Hides parts as one step that can be taken back. */
  hide(ids: readonly string[]): void {
    const modelIds = ids.filter((id) => this.sceneView.meshDataMap.get(id)?.visible)
    if (modelIds.length) this.commands.execute(new ShowHideCommand(this.changeAll, { modelIds }))
  }

  /** Shows parts again, as one step. */
  show(ids: readonly string[]): void {
    const hidden = ids.filter((id) => this.sceneView.meshDataMap.get(id)?.visible === false)
    if (!hidden.length) return
    const [executeFn, undoFn] = [true, false].map((visible) => () => this.changeAll(hidden, visible))
    this.commands.execute(new Command({ executeFn, undoFn }))
  }

  /** Leaves only these parts, as one step. */
  hideAllExclude(solidIds: readonly string[]): void {
    const all = [...this.sceneView.meshDataMap.keys()]
    const showSelects = (ids: readonly string[]) => {
      const stay = new Set(ids)
      this.setHidden(all.filter((id) => !stay.has(id)))
    }
    const lists = { hiddenList: this.hiddenSolid, selectList: [...solidIds] }
    this.commands.execute(new IsolationCmd({ showSelects, restoreHidden: this.setHidden }, lists))
  }

  /** Shows everything, as one step. */
  restoreVisible(): void {
    this.commands.execute(new RestoreDisplayCmd(this.setHidden, this.hiddenSolid))
    this.events.emit('recoverCurMode')
  }

  private readonly changeAll = (ids: readonly string[], visible: boolean): void => {
    for (const id of ids) this.sceneView.setBatchedMeshVisible(id, visible)
    void this.collectHidddenSolid()
  }

  /** Hides exactly these parts. */
  private readonly setHidden = (hidden: readonly string[]): void => {
    const away = new Set(hidden)
    for (const id of this.sceneView.meshDataMap.keys()) this.sceneView.setBatchedMeshVisible(id, !away.has(id))
    void this.collectHidddenSolid()
  }

  /** Tells the others what is hidden; with `later` once for all changes until the next frame. */
  async collectHidddenSolid(later = false): Promise<void> {
    if (later) {
      if (this.isWaiting) return
      this.isWaiting = true
      await nextFrame()
      this.isWaiting = false
    }
    this.events.emit('updateMeshDataMap', this.sceneView.meshDataMap)
    this.events.emit('noticeUpdateStructureTreeDlg')
  }
}
