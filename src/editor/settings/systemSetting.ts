import type { EventManager } from '#common/events.ts'
import { localTexts, readLocal, type TextStorage, writeLocal } from '#common/page/storage.ts'
import type { DbDrawing, SystemVariable } from '#database/core/drawing/drawing.ts'
import type { GroupPickMode, GroupSnapDisplayMode } from '#database/core/drawing/selectSet.ts'
import {
  type BasicSystemSetting,
  basicDefaults,
  type CoordinateType,
  type DynamicInputSetting,
  dynamicInputDefaults,
  type GroupSetting,
  groupDefaults,
  type RegularSetting,
  SettingType,
  type SnapSetting,
  snapDefaults,
} from './defaults.ts'

/** The groups of the record that are kept between sessions, in the order in which they are written. */
export const systemStorageList = {
  snapSetting: 'snapSetting',
  groupSetting: 'groupSetting',
  basicSystemSetting: 'basicSystemSetting',
  dynamicInputSetting: 'dynamicInputSetting',
  globalScale: 'globalScale',
  fullScreen: 'fullScreen',
  nomoreTip: 'nomoreTip',
  autoLink: 'autoLink',
} as const
type StoredGroup = keyof typeof systemStorageList
export type StoredSetting = { [K in StoredGroup]?: SystemSetting[K] }

type Partly<T> = T extends unknown[] ? T : T extends object ? { [K in keyof T]?: Partly<T[K]> } : T

export interface SettingHost {
  readonly drawing?: DbDrawing
  readonly events: {
    systemSettingChanged: EventManager<[{ setting: StoredSetting; settingType?: SettingType }]>
  }
}

/** Which kind of redrawing a change of the basic settings asks for. */
export const EntityStyleType = { lineType: 'lineType', lineWeight: 'lineWeight' } as const
export type EntityStyleType = (typeof EntityStyleType)[keyof typeof EntityStyleType]

/** Basic settings that belong to the drawing: it must look the same to everybody who opens it. */
export const drawingKeys = ['ltscale', 'lwdisplay', 'lineWeightScale', 'fillMode', 'lineFileType'] as const

/** What a drawing says itself. */
const ownOf = (drawing?: DbDrawing): Partial<RegularSetting> =>
  Object.fromEntries(
    drawingKeys.flatMap((key) => {
      const value = drawing?.systemVariable[key]
      return value === undefined ? [] : [[key, value]]
    }),
  )

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Field by field; a list takes the place of the earlier one. */
function mergeInto(target: Record<string, any>, source: Record<string, any>): void {
  for (const [key, value] of Object.entries(source)) {
    if (value === undefined || key === '__proto__') continue
    if (isRecord(value) && isRecord(target[key])) mergeInto(target[key], value)
    else target[key] = structuredClone(value)
  }
}

/** What is of another kind than the present value is passed over. */
function fitInto(target: Record<string, any>, source: Record<string, any>): void {
  for (const [key, value] of Object.entries(source)) {
    const own = target[key]
    if (key === '__proto__' || value === null) continue
    if (isRecord(own) && isRecord(value)) fitInto(own, value)
    else if (
      own === undefined ||
      (typeof own === typeof value && !isRecord(own) && Array.isArray(own) === Array.isArray(value))
    )
      target[key] = structuredClone(value)
  }
}

/** Groups that go with their user from browser to browser, without what belongs to a drawing or a window. */
export const userGroups = [
  'snapSetting',
  'groupSetting',
  'basicSystemSetting',
  'dynamicInputSetting',
  'nomoreTip',
  'autoLink',
] as const satisfies StoredGroup[]
export type UserSettings = Pick<StoredSetting, (typeof userGroups)[number]>

export function checkEntityStyleChanged(
  { regular }: { regular: Partial<RegularSetting> },
  variables?: SystemVariable | null,
): EntityStyleType | null {
  if (!variables) return null
  const differs = (key: 'ltscale' | 'lwdisplay' | 'lineWeightScale') => regular[key] !== variables[key]
  if (differs('ltscale')) return EntityStyleType.lineType
  return differs('lwdisplay') || differs('lineWeightScale') ? EntityStyleType.lineWeight : null
}

/** The working settings of one editor. */
export class SystemSetting {
  basicSystemSetting: BasicSystemSetting
  dynamicInputSetting: DynamicInputSetting = dynamicInputDefaults()
  snapSetting: SnapSetting = snapDefaults()
  groupSetting: GroupSetting = groupDefaults()
  private usualScale = 100
  fullScreen = false
  nomoreTip = false
  autoLink = true

  key = 'editorSettings'
  drawingId = ''

  constructor(
    readonly editor: SettingHost,
    /** Basic settings of whoever makes the editor; they stand above the defaults of the discipline. */
    readonly _customDefaultBasicSystemSetting: Partial<RegularSetting> = {},
    private readonly storage: TextStorage = localTexts,
  ) {
    this.basicSystemSetting = this.getbasicSystemSetting()
  }

  /** The ratio that the open drawing is made for, which a command, an undo and a colleague change. */
  get globalScale(): number {
    return this.editor.drawing?.systemVariable.drawingRatio || this.usualScale
  }
  set globalScale(scale: number) {
    this.usualScale = scale
  }

  private get isArchitecture(): boolean {
    const project = this.editor.drawing?.project as { isModuleActived?(kind: string): boolean } | undefined
    return project?.isModuleActived?.('Architecture') ?? false
  }

  getbasicSystemSetting(): BasicSystemSetting {
    const electrical = (this.editor.drawing as { isElectrical?: boolean } | undefined)?.isElectrical
    const discipline = this.isArchitecture ? 'architecture' : electrical ? 'electrical' : 'mechanical'
    return { regular: { ...basicDefaults[discipline](), ...structuredClone(this._customDefaultBasicSystemSetting) } }
  }

  getdynamicInputSetting(): DynamicInputSetting {
    return this.dynamicInputSetting
  }

  getCoordinate(): CoordinateType {
    return this.basicSystemSetting.regular.coordinateType
  }

  resetDefaultSetting(
    types: string[] = ['basicSystem', 'dynamicInput', 'snap', 'group', 'fullScreen', 'nomoreTip', 'autoLink'],
  ): void {
    const resets: Record<string, () => void> = {
      basicSystem: () => void (this.basicSystemSetting = { regular: basicDefaults.architecture() }),
      dynamicInput: () => void (this.dynamicInputSetting = dynamicInputDefaults()),
      snap: () => void (this.snapSetting = snapDefaults()),
      group: () => void (this.groupSetting = groupDefaults()),
      fullScreen: () => void (this.fullScreen = false),
      nomoreTip: () => void (this.nomoreTip = false),
      autoLink: () => void (this.autoLink = true),
    }
    for (const type of types) resets[type]?.()
  }

  /** The ratio of a drawing is its own and is never taken from the stored settings. */
  setDefaultGlobalScale(): void {
    const drawing = this.editor.drawing
    const own = drawing?.systemVariable.drawingRatio
    this.globalScale = own || (this.isArchitecture ? 100 : 1)
    if (own || !drawing) return
    drawing.updateAttrs((draft) => {
      draft.systemVariable = { ...draft.systemVariable, drawingRatio: this.globalScale }
    }, true)
  }

  updateSnapSetting(custom: Partly<SnapSetting>, settingType?: SettingType, notDispatch = false): void {
    mergeInto(this.snapSetting, custom)
    this.updateLocalStorage(undefined, settingType, notDispatch)
  }

  needRerenderWhenSettingChange({ regular }: { regular: Partial<RegularSetting> }): boolean {
    const variables = this.editor.drawing?.systemVariable
    return regular.fillMode !== variables?.fillMode || regular.lineFileType !== variables?.lineFileType
  }

  /** Makes the settings valid, keeps and announces them, and draws the drawing again where its look depends on them. */
  async updateBasicSystemSetting(setting: Partly<BasicSystemSetting>, settingType?: SettingType): Promise<void> {
    const drawing = this.editor.drawing
    // Somebody else may have changed the drawing's own meanwhile, or an undo.
    const regular = {
      ...this.basicSystemSetting.regular,
      ...ownOf(drawing),
      ...(setting.regular as Partial<RegularSetting>),
    }
    this.basicSystemSetting = { regular }
    if (drawing) {
      const redraw =
        this.needRerenderWhenSettingChange({ regular }) ||
        checkEntityStyleChanged({ regular }, drawing.systemVariable) !== null
      this.writeToDrawing(drawing)
      if (redraw) {
        drawing.events.onSystemSettingChange.dispatch()
        drawing.rerender()
      }
    }
    this.updateLocalStorage(undefined, settingType ?? SettingType.basicSystem)
  }

  private writeToDrawing(drawing: DbDrawing): void {
    const { regular } = this.basicSystemSetting
    drawing.updateAttrs((draft) => {
      draft.systemVariable = {
        ...draft.systemVariable,
        ...Object.fromEntries(drawingKeys.map((key) => [key, regular[key]])),
      }
    }, true)
  }

  /** With a record, takes it over in silence; without one, keeps the present settings and announces them. */
  updateLocalStorage(input?: StoredSetting, settingType?: SettingType, notDispatch = false): void {
    const source: StoredSetting = input ?? this
    const stored: Record<string, unknown> = {}
    for (const group of Object.keys(systemStorageList) as StoredGroup[]) {
      const value = source[group]
      if (value === null || value === undefined) continue
      stored[group] = value
      if (input) Object.assign(this, { [group]: structuredClone(value) })
    }
    if (!input && !notDispatch) this.editor.events.systemSettingChanged.dispatch({ setting: stored, settingType })
    writeLocal(this.key, stored, this.storage)
  }

  asyncLocalStorage(drawingId = this.drawingId): void {
    const stored = readLocal<StoredSetting | null>(this.key || drawingId, null, this.storage)
    if (!isRecord(stored)) return
    for (const group of Object.keys(systemStorageList) as StoredGroup[])
      if (group !== 'globalScale') mergeInto(this, { [group]: stored[group] })
  }

  /** When a drawing has been opened: the stored settings, then what the drawing says itself. */
  mount(drawing: DbDrawing): void {
    this.drawingId = drawing.id ?? ''
    this.basicSystemSetting = this.getbasicSystemSetting()
    this.asyncLocalStorage()
    Object.assign(this.basicSystemSetting.regular, ownOf(drawing))
    this.writeToDrawing(drawing)
    this.setDefaultGlobalScale()
  }

  /** A copy of what belongs to the user. */
  getUserSettings(): UserSettings {
    const own = structuredClone(
      Object.fromEntries(userGroups.map((group) => [group, this[group]])),
    ) as Required<UserSettings>
    const regular: Partial<RegularSetting> = own.basicSystemSetting.regular
    for (const key of drawingKeys) delete regular[key]
    return own
  }

  /** The user's settings as another browser has left them. */
  takeUserSettings(settings: Record<string, unknown>): void {
    const own = this.getUserSettings()
    const given = Object.entries(settings).filter(([group]) => Object.hasOwn(own, group))
    fitInto(own, Object.fromEntries(given))
    const { regular } = this.basicSystemSetting
    const kept = Object.fromEntries(drawingKeys.map((key) => [key, regular[key]]))
    Object.assign(this, own)
    Object.assign(this.basicSystemSetting.regular, kept)
    const selectSet = this.editor.drawing?.selectSet
    if (selectSet) {
      selectSet.groupSnapDisplayMode = this.groupSetting.snapDisplayMode
      selectSet.groupPickMode = this.groupSetting.pickMode
    }
    this.updateLocalStorage()
  }

  updateToolBarSetting(type: SettingType, value: boolean): void {
    if (type === SettingType.dynamicInput) this.dynamicInputSetting.isActive = value
    this.updateLocalStorage(undefined, type)
  }

  setGroupBorder(value: GroupSnapDisplayMode): void {
    this.groupSetting.snapDisplayMode = value
    if (this.editor.drawing) this.editor.drawing.selectSet.groupSnapDisplayMode = value
    this.updateLocalStorage()
  }

  setPickMode(value: GroupPickMode): void {
    this.groupSetting.pickMode = value
    if (this.editor.drawing) this.editor.drawing.selectSet.groupPickMode = value
    this.updateLocalStorage()
  }

  /** The drafting switches of keyboard and footer; without a value the switch is turned over. */
  switchActive(type: SettingType, value?: boolean): void {
    const { objectSnap, osnapTrack, ortho, polar, grid } = this.snapSetting
    const turned = (now: boolean) => ({ isActive: value ?? !now })
    if (type === SettingType.dynamicInput) {
      this.updateToolBarSetting(type, value ?? !this.dynamicInputSetting.isActive)
    } else if (type === SettingType.lineWeightDisplay) {
      const lwdisplay = value ?? !this.basicSystemSetting.regular.lwdisplay
      void this.updateBasicSystemSetting({ regular: { lwdisplay } }, type)
    } else {
      const snapChange: { [type in SettingType]?: () => Partly<SnapSetting> } = {
        objectSnap: () => ({ objectSnap: turned(objectSnap.isActive) }),
        switchObjectSnap: () => ({ objectSnap: turned(objectSnap.isActive) }),
        osnapTrack: () => ({ osnapTrack: turned(osnapTrack.isActive) }),
        // Ortho and polar tracking exclude each other.
        ortho: () => {
          const next = turned(ortho.isActive)
          return { ortho: next, polar: { isActive: polar.isActive && !next.isActive } }
        },
        polar: () => {
          const next = turned(polar.isActive)
          return { polar: next, ortho: { isActive: ortho.isActive && !next.isActive } }
        },
        gridSnap: () => ({ grid: turned(grid.isActive) }),
        gridToggle: () => ({ grid: { isShow: value ?? !grid.isShow } }),
      }
      const change = snapChange[type]?.()
      if (change) this.updateSnapSetting(change, type)
    }
  }
}
