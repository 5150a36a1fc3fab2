import { Box3, type Ray, Vector3 } from 'three'

const BINS = 16
const LEAF_SIZE = 4

/** A part as the tree knows it. */
export class Primitive {
  readonly center: Vector3

  constructor(
    readonly id: string,
    readonly box: Box3,
  ) {
    this.center = box.getCenter(new Vector3())
  }
}

interface Node {
  box: Box3
  /** Its stretch of the primitives, when it has no children. */
  begin: number
  end: number
  children?: readonly [number, number]
}

interface Bin {
  count: number
  box: Box3
}

type Axis = 0 | 1 | 2

const size = new Vector3()

/** Half the surface: how likely a ray is to meet a box. */
function surface(box: Box3): number {
  if (box.isEmpty()) return 0
  const { x, y, z } = box.getSize(size)
  return x * y + y * z + z * x
}

/** Boxes in boxes, so that a ray is compared with few of many parts. */
export class BoxTree {
  private readonly nodes: Node[] = []
  private readonly set: Primitive[] = []

  /** Parts without extent are left out; a flat one has some. */
  constructor(parts: Iterable<readonly [id: string, box: Box3]>) {
    for (const [id, box] of parts) if (!box.isEmpty()) this.set.push(new Primitive(id, box))
    if (this.set.length) this.build(0, this.set.length)
  }

  private build(begin: number, end: number): number {
    const { set, nodes } = this
    const node: Node = { box: new Box3(), begin, end }
    const centers = new Box3()
    for (let i = begin; i < end; i++) {
      node.box.union(set[i].box)
      centers.expandByPoint(set[i].center)
    }
    const index = nodes.push(node) - 1
    if (end - begin <= LEAF_SIZE) return index
    const extent = centers.getSize(new Vector3()).toArray()
    const axis = extent.indexOf(Math.max(...extent)) as Axis
    const middle = splitPrimitives(
      set,
      centers,
      begin,
      end,
      cheapestCut(getSubVolumes(set, centers, begin, end, axis)),
      axis,
    )
    // Parts that stand at one point can't be told apart.
    if (middle > begin && middle < end) node.children = [this.build(begin, middle), this.build(middle, end)]
    return index
  }

  /** The parts whose boxes a ray meets; `reach` is how far beside the box it may pass. */
  hit(ray: Ray, reach = 0): string[] {
    const found: string[] = []
    const box = new Box3()
    const meets = (other: Box3) => ray.intersectsBox(reach ? box.copy(other).expandByScalar(reach) : other)
    const waiting = this.nodes.length ? [0] : []
    for (const index of waiting) {
      const { box: own, begin, end, children } = this.nodes[index]
      if (!meets(own)) continue
      if (children) waiting.push(...children)
      else for (let i = begin; i < end; i++) if (meets(this.set[i].box)) found.push(this.set[i].id)
    }
    return found
  }
}

const lowOf = ({ min }: Box3, axis: Axis) => min.getComponent(axis)
const lengthOf = ({ min, max }: Box3, axis: Axis) => max.getComponent(axis) - min.getComponent(axis)

const binOf = ({ center }: Primitive, box: Box3, axis: Axis): number => {
  const bin = Math.floor(((center.getComponent(axis) - lowOf(box, axis)) * BINS) / lengthOf(box, axis))
  return Math.max(0, Math.min(BINS - 1, bin || 0))
}

/** How many primitives of a stretch lie in each slice of a box, and how far they reach. */
export function getSubVolumes(set: readonly Primitive[], box: Box3, begin: number, end: number, axis: Axis): Bin[] {
  const bins = Array.from({ length: BINS }, (): Bin => ({ count: 0, box: new Box3() }))
  for (let i = begin; i < end; i++) {
    const bin = bins[binOf(set[i], box, axis)]
    bin.count++
    bin.box.union(set[i].box)
  }
  return bins
}

/** The slice after which the fewest comparisons are left for a ray. */
function cheapestCut(bins: readonly Bin[]): number {
  const costs = (ordered: readonly Bin[]) => {
    const box = new Box3()
    let count = 0
    return ordered.map((bin) => {
      box.union(bin.box)
      count += bin.count
      return count * surface(box)
    })
  }
  const before = costs(bins)
  const after = costs(bins.toReversed()).toReversed()
  let best = 0
  for (let cut = 1; cut < bins.length - 1; cut++)
    if (before[cut] + after[cut + 1] < before[best] + after[best + 1]) best = cut
  return best
}

/** Brings the primitives up to and including a slice to the front. Gives the first one behind them. */
export function splitPrimitives(
  set: Primitive[],
  box: Box3,
  begin: number,
  end: number,
  bin: number,
  axis: Axis,
): number {
  let middle = begin
  for (let i = begin; i < end; i++) {
    if (binOf(set[i], box, axis) > bin) continue
    ;[set[middle], set[i]] = [set[i], set[middle]]
    middle++
  }
  return middle
}
