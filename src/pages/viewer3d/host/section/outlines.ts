import type { BufferAttribute } from 'three'
import { isPointInPolygon } from '#viewer3d/brep/space/meets.ts'
import type { ColorIndex, MeshData } from '#viewer3d/model/meshData.ts'
import type { Sheet } from './sheet.ts'

/** x and y on the plane of the cut. */
export type Spot = readonly [x: number, y: number]

/** A piece of an outline that lies in one face of the body, from its first point to its last one. */
export interface Stretch {
  face?: ColorIndex
  points: Spot[]
}

/** Closed: each stretch begins where the last one ends. */
export type Outline = Stretch[]

/** An outline with the holes in it. */
export interface Region {
  outer: Outline
  holes: Outline[]
}

interface Piece {
  from: number
  to: number
  face?: ColorIndex
}

/** Points this near to each other are one, in millimetres; far from the origin triangles know fewer digits. */
const NEAR = 1e-4
const DIGITS = 1e-6

/** Finds points again that were met from the other side of an edge. */
class Spots {
  readonly all: Spot[] = []
  private readonly cells = new Map<number, number>()

  constructor(private readonly near: number) {}

  add(spot: Spot): number {
    const [column, row] = spot.map((value) => Math.round(value / this.near))
    for (const [dx, dy] of cellsAround) {
      const known = this.cells.get(cellAt(column + dx, row + dy))
      if (known !== undefined) return known
    }
    this.cells.set(cellAt(column, row), this.all.length)
    return this.all.push(spot) - 1
  }
}

/** One number for both: a part is never more than some millions of cells wide. */
const cellAt = (column: number, row: number) => column * 2 ** 26 + row

const cellsAround = [0, 1, -1].flatMap((dx) => [0, 1, -1].map((dy) => [dx, dy] as const))

/** What a plane cuts out of a part. Bodies that aren't closed give nothing where they are open. */
export function cutPart(part: MeshData, sheet: Sheet): Region[] {
  const size = Math.max(...part.box.min.toArray().map(Math.abs), ...part.box.max.toArray().map(Math.abs))
  const spots = new Spots(Math.max(NEAR, size * DIGITS))
  const pieces = part.mergedMeshes.flatMap((_, i) => cutTriangles(part, i, sheet, spots))
  return regionsOf(chain(pieces, spots.all))
}

function cutTriangles(part: MeshData, subIndex: number, sheet: Sheet, spots: Spots): Piece[] {
  const { geometry, matrixWorld } = part.mergedMeshes[subIndex]
  const position = geometry.getAttribute('position') as BufferAttribute
  const index = geometry.index?.array
  const corners = index?.length ?? position.count
  const plane = sheet.planeBefore(matrixWorld)
  const { x: nx, y: ny, z: nz } = plane.normal
  const heights = new Float64Array(position.count)
  const tolerance = NEAR / 10
  for (let i = 0; i < heights.length; i++) {
    const height = position.getX(i) * nx + position.getY(i) * ny + position.getZ(i) * nz + plane.constant
    // What lies in the plane counts as before it, so each triangle is either cut or not.
    heights[i] = Math.abs(height) < tolerance ? 0 : height
  }
  const cross = (a: number, b: number) => {
    // From either side of an edge the same two numbers give the same point.
    const [low, high] = heights[a] < heights[b] ? [a, b] : [b, a]
    return spots.add(sheet.between(position, low, high, heights[low] / (heights[low] - heights[high]), matrixWorld))
  }
  const pieces: Piece[] = []
  const runs: readonly (ColorIndex | undefined)[] = part.faceColorIndex[subIndex]?.length
    ? part.faceColorIndex[subIndex]
    : [undefined]
  for (const face of runs) {
    const end = face ? face.offset + face.count : corners
    for (let i = face?.offset ?? 0; i + 2 < end; i += 3) {
      const [a, b, c] = index ? [index[i], index[i + 1], index[i + 2]] : [i, i + 1, i + 2]
      const sides = Number(heights[a] < 0) + Number(heights[b] < 0) + Number(heights[c] < 0)
      if (sides === 0 || sides === 3) continue
      const ends = [[a, b] as const, [b, c] as const, [c, a] as const]
        .filter(([p, q]) => heights[p] < 0 !== heights[q] < 0)
        .map(([p, q]) => cross(p, q))
      if (ends[0] !== ends[1]) pieces.push({ from: ends[0], to: ends[1], face })
    }
  }
  return pieces
}

/** Joins pieces end to end. */
function chain(pieces: readonly Piece[], spots: readonly Spot[]): Outline[] {
  const at = new Map<number, number[]>()
  const note = (spot: number, piece: number) => {
    const known = at.get(spot)
    if (known) known.push(piece)
    else at.set(spot, [piece])
  }
  pieces.forEach(({ from, to }, i) => {
    note(from, i)
    note(to, i)
  })
  const isUsed = new Uint8Array(pieces.length)
  const outlines: Outline[] = []
  for (let first = 0; first < pieces.length; first++) {
    if (isUsed[first]) continue
    const path: { from: number; face?: ColorIndex }[] = []
    const start = pieces[first].from
    let spot = start
    let next: number | undefined = first
    while (next !== undefined) {
      isUsed[next] = 1
      const { from, to, face } = pieces[next]
      path.push({ from: spot, face })
      spot = from === spot ? to : from
      next = spot === start ? undefined : at.get(spot)?.find((i) => !isUsed[i])
    }
    if (spot === start && path.length > 2) outlines.push(stretchesOf(path, spots))
  }
  return outlines
}

/** Divides a closed path where it leaves a face. */
function stretchesOf(path: readonly { from: number; face?: ColorIndex }[], spots: readonly Spot[]): Outline {
  const change = path.findIndex(({ face }, i) => face !== path.at(i - 1)?.face)
  const turned = [...path.slice(Math.max(change, 0)), ...path.slice(0, Math.max(change, 0))]
  const outline: Outline = []
  turned.forEach(({ from, face }, i) => {
    if (i === 0 || face !== turned[i - 1].face) outline.push({ face, points: [spots[from]] })
    outline.at(-1)?.points.push(spots[turned[(i + 1) % turned.length].from])
  })
  return outline
}

/** Without the last point of each stretch, which the next one begins with. */
export const ringOf = (outline: Outline): Spot[] => outline.flatMap(({ points }) => points.slice(0, -1))

export const signedArea = (ring: readonly Spot[]): number =>
  ring.reduce((sum, [x, y], i) => {
    const [nextX, nextY] = ring[(i + 1) % ring.length]
    return sum + (x * nextY - nextX * y) / 2
  }, 0)

const flat = ([x, y]: Spot) => ({ x, y, z: 0 })
const upwards = { x: 0, y: 0, z: 1 }

/** Sorts outlines into those that bound a body from outside and the holes in them. */
function regionsOf(outlines: readonly Outline[]): Region[] {
  const rings = outlines.map((outline) => {
    const ring = ringOf(outline)
    const [xs, ys] = [ring.map(([x]) => x), ring.map(([, y]) => y)]
    const box = [min(xs), min(ys), -min(xs.map((x) => -x)), -min(ys.map((y) => -y))]
    return {
      outline,
      ring,
      box,
      polygon: ring.map(flat),
      area: Math.abs(signedArea(ring)),
      depth: 0,
      region: undefined as Region | undefined,
    }
  })
  rings.sort((a, b) => b.area - a.area)
  const regions: Region[] = []
  rings.forEach((inner, i) => {
    const [[x, y]] = inner.ring
    const around = rings.slice(0, i).filter(({ box: [left, bottom, right, top], polygon }) => {
      return x >= left && x <= right && y >= bottom && y <= top && isPointInPolygon({ x, y, z: 0 }, polygon, upwards)
    })
    inner.depth = around.length
    if (inner.depth % 2 === 0) regions.push((inner.region = { outer: inner.outline, holes: [] }))
    else around.findLast(({ depth }) => depth === inner.depth - 1)?.region?.holes.push(inner.outline)
  })
  return regions
}

const min = (values: readonly number[]) => values.reduce((a, b) => Math.min(a, b), Infinity)
