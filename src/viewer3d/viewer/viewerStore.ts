import { type Matrix4, Vector3 } from 'three'
import { EventManager } from '#common/events.ts'
import type { ModelInfo } from '#common/protocol/models.ts'
import type { DISPLAYFUNCID } from '../model/ids.ts'
import type { CommandManager } from './commandManager.ts'
import type { ModelContent, ViewerHost } from './host.ts'
import { Observable } from './observable.ts'
import type { VisibleHelper } from './visibleHelper.ts'

export interface MouseTip {
  /** Message identifiers. */
  tip?: string
  warning?: string
}

export interface DisplaySetting {
  color1: string
  color2: string
  checkBox1: boolean
  checkBox2: boolean
}

/** An assembly groups parts; everything else is one part. */
export const isAsm = ({ kind }: Pick<ModelInfo, 'kind'>): boolean => kind === 'solid' || kind === 'tiles'

/** What the tools of one viewer share. */
export class ViewerStore {
  /** Says that something may take a while; the picture stays as it is meanwhile. */
  readonly loadingState = new Observable(false)
  readonly mouseTip = new Observable<MouseTip>({})
  readonly showModeChanged = new EventManager<[mode: DISPLAYFUNCID | undefined]>()
  isAsmFile = false
  /** Of the comparison. */
  compareFileNames?: { leftName: string; rightName: string }
  /** The coordinate systems by which both models are laid on each other, each in its model, and which one is edited. */
  compareMatrix?: { matrix1: Matrix4; matrix2: Matrix4; curEditIndex?: 0 | 1 }
  /** How far the second model stands beside its place. */
  readonly compareOffset = new Observable(new Vector3())
  diffData?: { modifiedMap1: Record<string, unknown>; modifiedMap2: Record<string, unknown> }
  preDisplaySetting?: {
    settingMode: DISPLAYFUNCID
    direction: DISPLAYFUNCID
    wireframeMode: DISPLAYFUNCID
    setting1: DisplaySetting
    setting2: DisplaySetting
  }
  private showMode?: DISPLAYFUNCID
  private askForModel: () => Promise<ModelContent | undefined>

  constructor(
    private readonly host: ViewerHost,
    private readonly helpers: { commands: CommandManager; visible: VisibleHelper; countFaces(): number },
  ) {
    this.askForModel = () => host.getContent()
  }

  get loading(): boolean {
    return this.loadingState.value
  }
  set loading(loading: boolean) {
    this.loadingState.value = loading
  }

  setModelInfoApi(ask: () => Promise<ModelContent | undefined>): void {
    this.askForModel = ask
  }
  getModelInfo(): Promise<ModelContent | undefined> {
    return this.askForModel()
  }
  setIsAsmFile(isAssembly: boolean): void {
    this.isAsmFile = isAssembly
  }

  /** Beside the pointer; without an identifier it goes. */
  setMouseTip(tip?: string): void {
    this.mouseTip.value = { tip }
  }
  setMouseTipWarning(warning?: string): void {
    this.mouseTip.value = { ...this.mouseTip.value, warning }
  }
  get getMouseTipInfo(): MouseTip {
    return this.mouseTip.value
  }

  setShowMode(mode?: DISPLAYFUNCID): void {
    this.showMode = mode
    this.showModeChanged.dispatch(mode)
  }
  get getShowMode(): DISPLAYFUNCID | undefined {
    return this.showMode
  }

  get getProjectionApi(): ViewerHost['getProjectionApi'] {
    return this.host.getProjectionApi
  }
  get getCompareListApi(): ViewerHost['getCompareListApi'] {
    return this.host.getCompareListApi
  }
  get getDimensions(): ReturnType<NonNullable<ViewerHost['getDimensions']>> {
    return this.host.getDimensions?.()
  }
  get getCommandManager(): CommandManager {
    return this.helpers.commands
  }
  get getVisibleHelper(): VisibleHelper {
    return this.helpers.visible
  }
  get modelFaceNum(): number {
    return this.helpers.countFaces()
  }
}
