import type { Point } from '#geometry/base/types.ts'

/** A drawing in the list of those to bring in. */
export interface CalcFileListRow {
  checked: boolean
  /** With ".dwg" at the end. */
  drawingName: string
  drawingId: string
  /** Marked in the list, to be moved. */
  titleSelected: boolean
  /** Of its group, where drawings are merged. */
  showColor: '' | 'red' | 'blue'
  /** Where it lies, when that isn't the current folder. */
  folder?: FolderChoice
}

export interface FolderChoice {
  label: string
  value: string
}

/** Where the next group stands: above the last one, below, at its right or left. */
export type SortOrder = '0' | '1' | '2' | '3'

/** How calculation drawings are brought in. Frames hold it, so the names stay as they are. */
export interface CalculationFileImportParams {
  drawings: CalcFileListRow[]
  currentFolder: FolderChoice
  otherFolder?: FolderChoice[]
  scale: number
  /** Degrees. */
  rotate: number
  /** Between a group and its frame. */
  outsideOffestDis: number
  /** Between groups: "default" is a quarter of the last one, else a number. */
  outsideDis: string
  sortOrder: SortOrder
  ignoreBeam: boolean
  ignoreColumn: boolean
  ignoreWallHole: boolean
  /** Of what merged drawings add. */
  mergerAddColor: string
  mergerSubColor: string
  /** Of frames. */
  settingColorVal: string
  /** The corner from which the groups grow. */
  offest?: Point
}

/** A line of what a frame tells of its content. */
export interface CalcFileInfoRow {
  key: string
  value: string
}
