import { Shape } from '../mesh.ts'
import { NOWHERE } from './placing.ts'
import type { Detail, Look, PieceTarget, Placement } from './target.ts'

/** A geometry in numbers: x and y of every vertex, and which of them are joined. */
export interface VertexList {
  positions: number[]
  indices: number[]
}

const bufferTypes = ['Float32Array', 'Uint32Array', 'Int32Array', 'Uint16Array', 'Uint8Array'] as const

/** What vertices and indices can be held in; nothing for any other list. */
export const getBufferType = (array: ArrayBufferView & { [Symbol.toStringTag]: string }) =>
  bufferTypes.find((name) => name === array[Symbol.toStringTag])

class VertexTarget implements PieceTarget {
  readonly list: VertexList = { positions: [], indices: [] }
  readonly shape = new Shape()
  readonly spare = new Shape()
  readonly glyphs = undefined

  pattern(): number {
    return 0
  }

  ramp(): number {
    return 0
  }

  add({ xy, vertexCount, indices, indexCount }: Shape): void {
    const { list } = this
    const base = list.positions.length / 2
    for (let i = 0; i < 2 * vertexCount; i++) list.positions.push(xy[i])
    for (let i = 0; i < indexCount; i++) list.indices.push(base + indices[i])
  }

  addImageGeometry(shape: Shape): void {
    this.add(shape)
  }

  /** Where it begins and ends is up to the view. */
  addRay(): void {}

  addSimpleGeometry(standIn: Shape, _: Look, parts: number, detail: Detail): void {
    let found = false
    for (let part = 0; part < parts && standIn.indexCount; part++) {
      const shape = detail.build(part, detail.bbox, new Shape())
      if (!shape) continue
      found = true
      this.add(shape)
    }
    if (!found) this.add(standIn)
  }
}

/** Letters are left out, since they need fonts. */
export function vertexListOf(geometry: { buildAll(target: PieceTarget, at: Placement): void }): VertexList {
  const target = new VertexTarget()
  geometry.buildAll(target, NOWHERE)
  return target.list
}
