import type { Object3D, Vector3 } from 'three'
import type { MEASUREFUNCID } from './ids.ts'
import type { ModelObject } from './meshData.ts'

export interface MeasureRow {
  /** A message identifier. */
  name: string
  /** In millimetres, their powers, or degrees. */
  value: number
  /** "mm", "mm²", "mm³", "°", or nothing. */
  unit: string
}

/** What one measurement found. */
export interface MeasureResult {
  /** A message identifier. */
  title: string
  funcId: MEASUREFUNCID
  data: MeasureRow[]
  /** Where its window is tied to the model. */
  pos?: Vector3
  model: ModelObject[]
  /** Points, lines and arcs that show it. */
  helpers: Object3D[]
  /** The ends of a distance; nothing for other results. */
  resultP: Vector3[]
}
