/*
 * Decides whether an optional feature is on by looking for its storage key in up to three places:
 * the texts of this machine, the user's list and the organisation's list. One of them is enough.
 * Switching on or off writes to this machine alone; the two lists are only read. A shared instance
 * is made on first use, while the constructor accepts another storage and other lists.
 */
import { localTexts, type TextStorage } from '../page/storage.ts'
import { DbUser } from '../user.ts'

export const FeatureToggleKey = {
  DebugTools: 'debugTools',
  TestFeature: 'testFeature',
  ArchPlugin: 'archPlugin',
  InitLoad: 'initLoad',
  ExportPDFRegin: 'exportPDFRegin',
  ImportDwg: 'importDwg',
  ArchElectricalPlugin: 'archElectricalPlugin',
  AcquirePoint: 'acquirePoint',
  PlotStyle: 'PlotStyle',
  Macro: 'macro',
  ElectricList: 'electricList',
  ElectricalProject: 'electricalProject',
  OfflineClient: 'offlineClient',
  Collaboration: 'collaboration',
  Symbol: 'symbol',
  ElectricalQuotation: 'electricalQuotation',
  PartialDoc: 'partialDoc',
  DownloadDrawing: 'downloadDrawing',
  ArchCheck: 'ArchCheck',
  RuLang: 'RuLang',
} as const
/**
 * The values are the keys, not the property names: "debugTools", not "DebugTools". The table below
 * is a record over this type, so a switch without a display name doesn't compile.
 */
export type FeatureToggleKey = (typeof FeatureToggleKey)[keyof typeof FeatureToggleKey]

/** Display names of the switches. */
export const FEATURE_MAP: Readonly<Record<FeatureToggleKey, string>> = {
  debugTools: 'Debug tools',
  testFeature: 'Features under test',
  archPlugin: 'Architecture',
  initLoad: 'Initial loading',
  exportPDFRegin: 'Export a region as PDF',
  importDwg: 'Import of drawing files',
  archElectricalPlugin: 'Architecture and electrics',
  acquirePoint: 'Two fields for typed points',
  PlotStyle: 'Plot styles',
  macro: 'Macros',
  electricList: 'Electrical lists',
  electricalProject: 'Electrical projects',
  offlineClient: 'Offline program',
  collaboration: 'Collaboration',
  symbol: 'Symbol library',
  electricalQuotation: 'Electrical quotations',
  partialDoc: 'Partial drawings',
  downloadDrawing: 'Download of drawings',
  ArchCheck: 'Drawing check',
  RuLang: 'Russian',
}

/** Where a switch may be on, as a sum of bits. */
export const FeatureSource = { Local: 1, User: 2, Organ: 4 } as const
/**
 * Contains the bits 1, 2 and 4, so a call without a mode asks all three sources.
 */
const EVERY_SOURCE = 15

/** The text under which a switch is stored on this machine, and by which users and organisations list it. */
export const getStorageKey = (key: string): string => `feature-${key}`

/**
 * Looks at own keys only, so that inherited names such as "toString" don't pass.
 */
export const isValidKey = (key: string): key is FeatureToggleKey => Object.hasOwn(FEATURE_MAP, key)

type FeatureLists = Pick<DbUser, 'features' | 'organizationFeatures'>

export class FeatureToggle {
  private static shared?: FeatureToggle

  static getInstance(force = false): FeatureToggle {
    // With `force` a new instance replaces the shared one; whoever kept the earlier one goes on
    // with its storage and user.
    if (force || !FeatureToggle.shared) FeatureToggle.shared = new FeatureToggle()
    return FeatureToggle.shared
  }

  static get instance(): FeatureToggle {
    return FeatureToggle.getInstance()
  }

  constructor(
    private readonly storage: TextStorage = localTexts,
    private readonly user: FeatureLists = DbUser.instance,
  ) {}

  /**
   * Mode 3 (1 + 2) asks the machine and the user but not the organisation. The stored text must be
   * exactly "true", and the key isn't checked against the known switches.
   */
  isOpened(key: string, mode: number = EVERY_SOURCE): boolean {
    const name = getStorageKey(key)
    return (
      ((mode & FeatureSource.Local) !== 0 && this.storage.getItem(name) === 'true') ||
      ((mode & FeatureSource.User) !== 0 && this.user.features.includes(name)) ||
      ((mode & FeatureSource.Organ) !== 0 && this.user.organizationFeatures.includes(name))
    )
  }

  /** Switches a feature on for this machine. */
  open(key: string): void {
    if (isValidKey(key)) this.storage.setItem(getStorageKey(key), 'true')
  }

  /**
   * Removes the local entry only: a feature that the user or the organisation lists stays on.
   */
  close(key: string): void {
    if (isValidKey(key)) this.storage.removeItem(getStorageKey(key))
  }

  /**
   * Goes through the known switches one by one, so other texts in the same storage remain.
   */
  clear(): void {
    for (const key of this.getKeys()) this.close(key)
  }

  getKeys(): FeatureToggleKey[] {
    return Object.keys(FEATURE_MAP) as FeatureToggleKey[]
  }

  getDisplayName(key: FeatureToggleKey): string {
    return FEATURE_MAP[key]
  }
}
