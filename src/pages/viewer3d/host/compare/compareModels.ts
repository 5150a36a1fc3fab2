import { type Matrix4, Vector3 } from 'three'
import type { NativeContent } from '#common/protocol/models.ts'
import type { MeshData } from '#viewer3d/model/meshData.ts'
import type { ComparedSide } from '#viewer3d/viewer/host.ts'
import { partsOf, trianglesOf } from './parts.ts'

/** Coordinates are kept with seven digits, and errors of many of them cancel out. */
const PRECISION = 2e-6

/**
 * What form a part has and where it stands, in a few numbers that don't depend on how its faces were divided: sums over
 * its surface of 1, of places, and of their products.
 */
interface Form {
  area: number
  volume: number
  center: Vector3
  /** Of the surface about its own centre. */
  spread: number[]
  size: number
}

/**
 * Tells the parts that both models have at the same place from those that only one of them has. With `systems` the
 * models are laid on each other by coordinate systems of their own.
 */
export function compareModels(
  left: NativeContent,
  right: NativeContent,
  systems?: readonly [Matrix4, Matrix4],
): { left: ComparedSide; right: ComparedSide } {
  const [first, second] = [left, right].map((content, side) =>
    partsOf(content, systems?.[side])
      .filter(({ mergedMeshes }) => mergedMeshes.length)
      .map((part) => ({ id: part.id, form: formOf(part) })),
  )
  const free = new Map<number, typeof first>()
  for (const part of first) {
    const bucket = bucketOf(part.form)
    const known = free.get(bucket)
    if (known) known.push(part)
    else free.set(bucket, [part])
  }
  const sides = {
    left: { same: [] as string[], diff: [] as string[] },
    right: { same: [] as string[], diff: [] as string[] },
  }
  for (const { id, form } of second) {
    const bucket = bucketOf(form)
    // Areas that hardly differ may fall on both sides of a border.
    const twin = [bucket, bucket - 1, bucket + 1]
      .flatMap((key) => free.get(key) ?? [])
      .find((other) => isSame(other.form, form))
    if (!twin) {
      sides.right.diff.push(id)
      continue
    }
    sides.right.same.push(id)
    sides.left.same.push(twin.id)
    const list = free.get(bucketOf(twin.form)) as typeof first
    list.splice(list.indexOf(twin), 1)
  }
  const same = new Set(sides.left.same)
  sides.left.diff = first.map(({ id }) => id).filter((id) => !same.has(id))
  return sides
}

const bucketOf = ({ area }: Form) => Math.floor(1000 * Math.log(area || 1))

function isSame(a: Form, b: Form): boolean {
  const size = Math.max(a.size, b.size)
  const reach = PRECISION * (size + a.center.length())
  return (
    a.center.distanceTo(b.center) <= reach &&
    Math.abs(a.area - b.area) <= 10 * PRECISION * a.area &&
    Math.abs(a.volume - b.volume) <= reach * a.area &&
    a.spread.every((value, i) => Math.abs(value - b.spread[i]) <= reach * size)
  )
}

function formOf(part: MeshData): Form {
  const { box } = part
  const middle = box.getCenter(new Vector3())
  const size = box.getSize(new Vector3()).length()
  let [area, volume] = [0, 0]
  const sum = new Vector3()
  const square = new Float64Array(6)
  for (const [a, b, c] of trianglesOf(part)) {
    // Near to the origin nothing is lost.
    for (const corner of [a, b, c]) corner.sub(middle)
    const normal = new Vector3().crossVectors(b.clone().sub(a), c.clone().sub(a))
    const own = normal.length() / 2
    area += own
    volume += a.dot(normal) / 6
    const all = a.clone().add(b).add(c)
    sum.addScaledVector(all, own / 3)
    let k = 0
    for (let i = 0; i < 3; i++)
      for (let j = i; j < 3; j++) {
        const [ai, aj] = [a.getComponent(i), a.getComponent(j)]
        const corners = ai * aj + b.getComponent(i) * b.getComponent(j) + c.getComponent(i) * c.getComponent(j)
        square[k++] += (own / 12) * (corners + all.getComponent(i) * all.getComponent(j))
      }
  }
  const per = area || 1
  return {
    area,
    volume,
    center: sum.divideScalar(per).add(middle),
    spread: [...square].map((value) => value / per),
    size,
  }
}
