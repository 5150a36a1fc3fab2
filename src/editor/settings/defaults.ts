import { GroupPickMode, GroupSnapDisplayMode } from '#database/core/drawing/selectSet.ts'

/** Kinds of setting changes, as the change event and the drafting switches name them. */
export const SettingType = {
  basicSystem: 'basicSystem',
  objectSnap: 'objectSnap',
  switchObjectSnap: 'switchObjectSnap',
  polar: 'polar',
  dynamicInput: 'dynamicInput',
  ortho: 'ortho',
  osnapTrack: 'osnapTrack',
  gridSnap: 'gridSnap',
  gridToggle: 'gridToggle',
  externalReference: 'externalReference',
  lineWeightDisplay: 'LineWeightDisplay',
  setPolarAngle: 'setPolarAngle',
  setPolarCustomAngle: 'setPolarCustomAngle',
  fullScreen: 'fullScreen',
  nomoreTip: 'nomoreTip',
  autoLink: 'autoLink',
} as const
export type SettingType = (typeof SettingType)[keyof typeof SettingType]

/** What a right click does while no command runs. */
export const CustomRightClickType = { CONTEXT_MENU: 'contextMenu', REPEAT_COMMAND: 'repeatCommand' } as const
export type CustomRightClickType = (typeof CustomRightClickType)[keyof typeof CustomRightClickType]

export const CoordinateType = { ABSOLUTE: 'absolute', RELATIVE: 'relative' } as const
export type CoordinateType = (typeof CoordinateType)[keyof typeof CoordinateType]

/** The discipline tabs of the left bar; each value is also the key of a basic setting that shows or hides the tab. */
export const LEFTBARPLUGINS = {
  wsd: 'wsd',
  hvac: 'hvac',
  electrical: 'electrical',
  archElectric: 'arch-electric',
  arch: 'arch',
  general: 'general',
  structure: 'structure',
} as const

export interface RegularSetting {
  commandBar: boolean
  isSimpleMode: boolean
  inverseMouseZoom: boolean
  /** Percent of the canvas. */
  cursorSize: number
  /** Pixels. */
  selectorRectSize: number
  customRightClick: CustomRightClickType
  lwdisplay: boolean
  lineWeightScale: number
  ltscale: number
  fillMode: boolean
  lineFileType: string
  associativeDimensions: boolean
  /** How typed points count in architecture drawings. */
  coordinateType: CoordinateType
  /** The tabs of `LEFTBARPLUGINS`, and whatever disciplines add. */
  [key: string]: unknown
}

export interface BasicSystemSetting {
  regular: RegularSetting
}

interface GridLine {
  color: string
  opacity: number
}

export interface SnapSetting {
  objectSnap: { isActive: boolean; snapOptions: string[] }
  osnapTrack: { isActive: boolean }
  ortho: { isActive: boolean }
  polar: {
    isActive: boolean
    deltaAngle: { default: number; list: number[] }
    customDeltaAngles: number[]
    /** "2" measures from the last segment, anything else from the x axis. */
    measuringAngle: string
  }
  grid: {
    isActive: boolean
    isShow: boolean
    gridSpace: { x: number; y: number }
    catchSpace: { x: number; y: number }
    majorLine: GridLine & { every: number }
    minorLine: GridLine
  }
}

export interface GroupSetting {
  snapDisplayMode: GroupSnapDisplayMode
  pickMode: GroupPickMode
}

export interface DynamicInputSetting {
  isActive: boolean
}

const common: RegularSetting = {
  commandBar: true,
  isSimpleMode: false,
  inverseMouseZoom: false,
  cursorSize: 5,
  selectorRectSize: 10,
  customRightClick: CustomRightClickType.CONTEXT_MENU,
  lwdisplay: false,
  lineWeightScale: 1,
  ltscale: 1,
  fillMode: true,
  lineFileType: 'metric',
  associativeDimensions: true,
  coordinateType: CoordinateType.RELATIVE,
}

/** Every call answers new records, so that nobody shares a default. */
export const basicDefaults = {
  architecture: (): RegularSetting => ({ ...common }),
  electrical: (): RegularSetting => ({ ...common }),
  mechanical: (): RegularSetting => ({ ...common, lwdisplay: true }),
}

export const snapDefaults = (): SnapSetting => ({
  objectSnap: { isActive: true, snapOptions: ['end', 'mid', 'center', 'intersection', 'perpendicular'] },
  osnapTrack: { isActive: true },
  ortho: { isActive: false },
  polar: {
    isActive: false,
    deltaAngle: { default: 90, list: [5, 10, 15, 18, 22.5, 30, 45, 90] },
    customDeltaAngles: [],
    measuringAngle: '1',
  },
  grid: {
    isActive: false,
    isShow: false,
    gridSpace: { x: 10, y: 10 },
    catchSpace: { x: 10, y: 10 },
    majorLine: { color: '#3a4149', opacity: 0, every: 5 },
    minorLine: { color: '#2a3037', opacity: 0 },
  },
})

export const groupDefaults = (): GroupSetting => ({
  snapDisplayMode: GroupSnapDisplayMode.EntitySnap,
  pickMode: GroupPickMode.Group,
})

export const dynamicInputDefaults = (): DynamicInputSetting => ({ isActive: true })
