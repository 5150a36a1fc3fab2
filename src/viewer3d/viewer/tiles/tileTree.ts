import { Box3, type Vector3 } from 'three'
import type { Tile, TileSet } from '#common/protocol/tiles.ts'
import type { MeshData } from '../../model/meshData.ts'

/** A tile as the viewer knows it. */
export interface TileNode {
  name?: string
  isHighPrecision: boolean
  children: TileNode[]
  box: Box3
  geometricError: number
  state: 'unloaded' | 'loading' | 'loaded' | 'failed'
  /** How often it didn't come. */
  failures: number
  /** What it shows of each part. */
  parts: MeshData[]
}

/** "a-2-b" is coarse; "a-1-b", and a name without a precision, is fine. */
export function isHighPrecision([name = '']: readonly string[] = []): boolean {
  const fields = name.split('-')
  return fields[1] !== '2'
}

/** Boxes are shared by their number; 0 and a missing one mean the box of the tile above. */
export function preprocessNode(tile: Tile, set: TileSet, parentBox = new Box3()): TileNode {
  const { boundingVolume, boundingVolumeIndex = 0, content, children = [], geometricError } = tile
  const given = boundingVolume ?? (boundingVolumeIndex ? set.boundingVolumeData[boundingVolumeIndex] : undefined)
  const box = given ? new Box3().set(given.min as Vector3, given.max as Vector3) : parentBox
  return {
    name: content?.[0],
    isHighPrecision: isHighPrecision(content),
    children: children.map((child) => preprocessNode(child, set, box)),
    box,
    // What shows nothing itself is always off.
    geometricError: content?.length ? (geometricError ?? 0) : Infinity,
    state: 'unloaded',
    failures: 0,
    parts: [],
  }
}

/** By how many pixels the content of a tile may be off, as the camera sees it now. */
export const calculateError = ({ geometricError }: Pick<TileNode, 'geometricError'>, zoom: number): number =>
  geometricError * zoom
