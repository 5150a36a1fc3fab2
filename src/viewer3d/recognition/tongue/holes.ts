import type { TFace } from '../../brep/model/face.ts'
import type { TSolid } from '../../brep/model/shapes.ts'

export interface Hole {
  /** The faces of its wall, ring after ring from the loop where it begins. */
  holeFaces: string[][]
  /** The faces that it passes through. */
  baseFaces: string[]
}
