import type { Point3, SolidTriangulation } from './solids.ts'

/** Large models come in pieces, coarse ones first. */

export interface TileBox {
  min: Point3
  max: Point3
}

export interface Tile {
  /** Names of its content. "hall-2-east" is the coarse form of "hall-1-east". */
  content?: string[]
  children?: Tile[]
  boundingVolume?: TileBox
  /** In `boundingVolumeData`; 0 means the box of the tile above. */
  boundingVolumeIndex?: number
  /** By how many millimetres the content may be off. */
  geometricError?: number
}

export interface TileSet {
  boundingVolumeData: TileBox[]
  root: Tile
}

/** Forms in their own coordinates, and the parts of the structure that show them. */
export interface TileContent {
  forms: Record<string, { color?: string; triangulation: SolidTriangulation; parts: string[] }>
}

/** The tile set itself stands under this name among the tiles. */
export const TILE_SET = 'tileset'
