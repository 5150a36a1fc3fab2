import type { Texts } from '#common/feature.ts'
import type { JIGID } from '../model/ids.ts'
import type { FileView } from './fileView.ts'
import type { JigClass } from './frame/baseJig.ts'

export interface ToolBarSubItem {
  /** Sent to the tool as `operationId`. */
  id: string
  /** A message identifier. */
  message: string
  /** One path, 24 × 24, in the colour of the text. */
  icon?: string
  /** Smaller numbers come first. */
  order?: number
  /** Gives the entry a tick while it is on. */
  isOn?(view: FileView): boolean
  /** Whether it is offered now. */
  isThere?(view: FileView): boolean
}

/** An item of the toolbar. Several features may add sub-items to the same one. */
export interface ToolBarItem {
  /** The tool that gets the operation; for an item without sub-items the panel that opens. */
  id: JIGID
  message?: string
  icon?: string
  order?: number
  visible?: boolean
  func?: ToolBarSubItem[]
  /** Whether it can answer for this model, where not every model has what it needs. */
  isThere?(view: FileView): boolean
  /** Asks for faces and edges. Files have none: there it stands greyed, and says why. */
  needsFaces?: boolean
}

/**
 * Stores that tools keep for the whole viewer, as fields of `FileView`. A folder declares its own:
 * `declare module '#viewer3d/viewer/feature.ts' { interface ToolStores { measureStore: MeasureStore } }`
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled by the folders of the tools
export interface ToolStores {}

type StoreMakers = { [K in keyof ToolStores]?: (view: FileView) => ToolStores[K] }

/** What a folder of tools adds to the viewer: a value that its `feature.ts` exports. */
export interface ToolFeature {
  tools?: Partial<Record<JIGID, JigClass>>
  /** By the key of the item: `info`, `measure`, `profile`, `display` … */
  toolbar?: Record<string, ToolBarItem>
  messages?: Record<string, Texts>
  stores?: StoreMakers
  /** Hands itself in to a new viewer, before it loads a model. Returns what ends it. */
  mount?(view: FileView): void | (() => void)
}

export const toolFeature = (value: ToolFeature): ToolFeature => value
