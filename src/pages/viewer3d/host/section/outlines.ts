import type { Box3, BufferAttribute } from 'three'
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

export interface PartCut {
  regions: Region[]
  /** Something is open, and gave nothing. */
  hasGaps: boolean
}

/** Of the largest coordinate: corners that differ less are one, as far as triangles know their digits. */
const DIGITS = 2e-7

/** How far ends that were left open may lie apart, in shares of the part's size: the nearest are joined first. */
const GAPS = [1e-6, 1e-4, 2e-3]

/** Finds points again that were met from the other side of an edge, where exactly the same numbers come out. */
class Spots {
  readonly all: Spot[] = []
  private readonly last = new Map<number, number>()
  /** For each one the one before with the same key. */
  private readonly before: (number | undefined)[] = []

  add(spot: Spot): number {
    const [x, y] = spot
    const key = x + Math.SQRT2 * y
    const last = this.last.get(key)
    for (let i = last; i !== undefined; i = this.before[i]) if (this.all[i][0] === x && this.all[i][1] === y) return i
    this.last.set(key, this.all.length)
    this.before.push(last)
    return this.all.push(spot) - 1
  }
}

/** What a plane cuts out of a part. Bodies that aren't closed give nothing where they are open. */
export function cutPart(part: MeshData, sheet: Sheet): PartCut {
  const spots = new Spots()
  const pieces = part.mergedMeshes.flatMap((_, i) => cutTriangles(part, i, sheet, spots))
  const size = part.box.min.distanceTo(part.box.max)
  const { outlines, hasGaps } = chain(joinEnds(pieces, spots.all, size), spots.all)
  return { regions: regionsOf(outlines), hasGaps }
}

/** Faces that were divided apart don't quite meet at their border. What is left open joins what is nearest. */
function joinEnds(pieces: readonly Piece[], spots: readonly Spot[], size: number): Piece[] {
  const isOdd = new Uint8Array(spots.length)
  for (const { from, to } of pieces) {
    isOdd[from] ^= 1
    isOdd[to] ^= 1
  }
  const joined = new Map<number, number>()
  let open = Array.from(isOdd.keys()).filter((spot) => isOdd[spot])
  for (const share of GAPS) {
    if (!open.length) break
    const reach = share * size
    const cells = new Map<string, number[]>()
    for (const spot of open) {
      const [x, y] = spots[spot]
      const [column, row] = [Math.floor(x / reach), Math.floor(y / reach)]
      let best: { cell: number[]; other: number; distance: number } | undefined
      for (const [dx, dy] of cellsAround) {
        const cell = cells.get(`${column + dx},${row + dy}`) ?? []
        for (const other of cell) {
          const distance = Math.hypot(spots[other][0] - x, spots[other][1] - y)
          if (distance < (best?.distance ?? reach)) best = { cell, other, distance }
        }
      }
      if (best) {
        joined.set(spot, best.other)
        best.cell.splice(best.cell.indexOf(best.other), 1)
        continue
      }
      const key = `${column},${row}`
      const cell = cells.get(key)
      if (cell) cell.push(spot)
      else cells.set(key, [spot])
    }
    open = [...cells.values()].flat()
  }
  if (!joined.size) return [...pieces]
  const at = (spot: number) => joined.get(spot) ?? spot
  return pieces
    .map(({ from, to, face }) => ({ from: at(from), to: at(to), face }))
    .filter(({ from, to }) => from !== to)
}

const cellsAround = [0, 1, -1].flatMap((dx) => [0, 1, -1].map((dy) => [dx, dy] as const))

function cutTriangles(part: MeshData, subIndex: number, sheet: Sheet, spots: Spots): Piece[] {
  const { geometry, matrixWorld } = part.mergedMeshes[subIndex]
  const position = geometry.getAttribute('position') as BufferAttribute
  const index = geometry.index?.array
  const corners = index?.length ?? position.count
  const plane = sheet.planeBefore(matrixWorld)
  const { x: nx, y: ny, z: nz } = plane.normal
  const heights = new Float64Array(position.count)
  if (!geometry.boundingBox) geometry.computeBoundingBox()
  const { min: low, max: high } = geometry.boundingBox as Box3
  const tolerance = DIGITS * Math.max(...low.toArray().map(Math.abs), ...high.toArray().map(Math.abs))
  for (let i = 0; i < heights.length; i++) {
    const height = position.getX(i) * nx + position.getY(i) * ny + position.getZ(i) * nz + plane.constant
    // What lies in the plane counts as before it, so each triangle is either cut or not.
    heights[i] = Math.abs(height) < tolerance ? 0 : height
  }
  const cross = (a: number, b: number) => {
    // From either side of an edge the same two numbers give the same point, and so do all edges that end in the plane.
    const [low, high] = heights[a] < heights[b] ? [a, b] : [b, a]
    const from = heights[high] ? low : high
    return spots.add(sheet.between(position, from, high, heights[low] / (heights[low] - heights[high]), matrixWorld))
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

/** Joins pieces end to end. What leads nowhere is left out, and takes nothing else with it. */
function chain(pieces: readonly Piece[], spots: readonly Spot[]): { outlines: Outline[]; hasGaps: boolean } {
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
  let hasGaps = false
  for (let first = 0; first < pieces.length; first++) {
    if (isUsed[first]) continue
    const path: { from: number; face?: ColorIndex }[] = []
    let spot = pieces[first].from
    /** How long the path was when it came by. */
    const places = new Map([[spot, 0]])
    for (;;) {
      const next = at.get(spot)?.find((i) => !isUsed[i])
      if (next === undefined) {
        const last = path.pop()
        if (!last) break
        hasGaps = true
        places.delete(spot)
        spot = last.from
        continue
      }
      isUsed[next] = 1
      const { from, to, face } = pieces[next]
      path.push({ from: spot, face })
      spot = from === spot ? to : from
      const start = places.get(spot)
      if (start !== undefined) {
        const ring = path.splice(start)
        for (const { from } of ring) places.delete(from)
        if (ring.length > 2) outlines.push(stretchesOf(ring, spots))
      }
      places.set(spot, path.length)
    }
  }
  return { outlines, hasGaps }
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
