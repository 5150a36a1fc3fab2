import { OsnapEnum, type OsnapKind } from '#database/core/objects/enums.ts'
import type { BaseJig } from '#commands/framework/stages/baseJig.ts'
import type { EditorHost } from '#commands/framework/host.ts'
import { BaseContextMenuView } from './baseContextMenuView.ts'
import type { SnapUtil } from '#commands/snap/snapUtil.ts'

const offered: readonly OsnapKind[] = [
  OsnapEnum.end,
  OsnapEnum.mid,
  OsnapEnum.intersection,
  OsnapEnum.center,
  OsnapEnum.geoCenter,
  OsnapEnum.quadrant,
  OsnapEnum.tangentPoint,
  OsnapEnum.perpendicular,
  OsnapEnum.parallelPoint,
  OsnapEnum.insert,
  OsnapEnum.nearest,
]

interface OverrideView {
  readonly snapUtil: Pick<SnapUtil, 'nextKinds'>
  readonly editor: ConstructorParameters<typeof BaseContextMenuView>[0]['editor'] & Pick<EditorHost, 'activeCmd'>
}

/** The menu of snaps for the next point alone. The user's settings stay as they are. */
export class SnapOverrideView extends BaseContextMenuView<OverrideView> {
  private isOwn = false

  protected render(): void {
    const { intl } = this
    this.contextMenuController?.setMenuItems([
      ...offered.map((kind) => ({
        name: intl.formatMessage(`noun.snap.${kind}`),
        handle: () => this.onHandle(kind),
      })),
      { name: intl.formatMessage('noun.snap.none'), handle: () => this.onHandle() },
    ])
  }

  override get isShow(): boolean {
    return this.isOwn && super.isShow
  }
  override show(...args: Parameters<BaseContextMenuView['show']>): void {
    super.show(...args)
    this.isOwn = true
  }
  override hide(): void {
    if (this.isShow) super.hide()
    this.isOwn = false
  }

  /** Without a kind the next point snaps to nothing. */
  onHandle(kind?: OsnapKind): void {
    const { snapUtil, editor } = this.view
    snapUtil.nextKinds = kind ? [kind] : []
    if (!kind) return
    // Stands in for the prompt until the point is there.
    const { jig } = (editor.activeCmd ?? {}) as { jig?: BaseJig }
    const name = this.intl.formatMessage(`noun.snap.${kind}`)
    jig?.setDynamicInputMessage(name)
    jig?.setCommandLineMessage(name)
  }
  /** Set while the next point has a kind of its own. */
  get originSetting(): unknown {
    return this.view.snapUtil.nextKinds
  }
  restoreSetting(): void {
    this.view.snapUtil.nextKinds = undefined
  }
}
