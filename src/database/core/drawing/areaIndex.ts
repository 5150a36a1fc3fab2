import type { Bbox, Point } from '#geometry/base/types.ts'

/** Things in one group of a tree, and groups in one above them. */
const FAN = 16
/** Newcomers are looked through one by one until there are more of them. */
const MAX_LOOSE = 500
/** Cells along each side of the area, for the order in which a tree holds things. */
const CELL_BITS = 15
const CELLS = 1 << CELL_BITS
/** Places are sorted by a part of their bits at a time: with fewer piles the next of each stays at hand. */
const DIGIT_BITS = 10
const DIGITS = 1 << DIGIT_BITS
/** The share of a coordinate that a few operations may get wrong. */
const ROUNDING = 2 ** -50

export interface Indexed {
  /** Written by the index. */
  areaSlot?: number
}

/** Neighbours stand next to each other. */
interface Tree {
  slots: Uint32Array
  /** The boxes of all groups, from the smallest groups to the largest. */
  levels: Float64Array[]
}

/**
 * The place of a cell along a curve that runs through all of them from neighbour to neighbour. Without a branch: nobody
 * can guess the next bit of a coordinate.
 */
function placeAlongCurve(x: number, y: number): number {
  let place = 0
  for (let bit = CELL_BITS - 1; bit >= 0; bit--) {
    const right = (x >> bit) & 1
    const upper = (y >> bit) & 1
    place = (place << 2) | ((3 * right) ^ upper)
    // In the lower quarters the curve runs across, in the right one of them also backwards.
    const across = upper - 1
    const turned = (x ^ y) & across
    const back = -right & across & (CELLS - 1)
    x ^= turned ^ back
    y ^= turned ^ back
  }
  return place
}

/**
 * Finds things by area. All boxes stand in one list of numbers: with an object for each, a large drawing would spend
 * more time on making them than on anything else.
 */
export class AreaIndex<T extends Indexed> {
  private items: (T | undefined)[] = []
  private boxes = new Float64Array(1024)
  private unused: number[] = []
  /** The largest first. */
  private trees: Tree[] = []
  private loose: number[] = []

  has(item: T): boolean {
    return item.areaSlot !== undefined && this.items[item.areaSlot] === item
  }

  /** Makes room for so many more in one go. */
  reserve(count: number): void {
    const size = 4 * (this.items.length + count)
    if (size <= this.boxes.length) return
    // Newcomers one by one must not have everything copied each time.
    const larger = new Float64Array(Math.max(size, 1.25 * this.boxes.length))
    larger.set(this.boxes)
    this.boxes = larger
  }

  add(item: T, { minX, minY, maxX, maxY }: Readonly<Bbox>): void {
    this.enter(item, minX, minY, maxX, maxY)
  }

  private enter(item: T, minX: number, minY: number, maxX: number, maxY: number): void {
    const slot = this.unused.pop() ?? this.items.length
    this.items[slot] = item
    item.areaSlot = slot
    const at = 4 * slot
    if (at + 4 > this.boxes.length) this.reserve(this.items.length)
    this.boxes[at] = minX
    this.boxes[at + 1] = minY
    this.boxes[at + 2] = maxX
    this.boxes[at + 3] = maxY
    this.loose.push(slot)
  }

  /** The place in the tree stays empty until the tree is built anew. */
  remove(item: T): void {
    const slot = item.areaSlot
    if (slot === undefined || this.items[slot] !== item) return
    item.areaSlot = undefined
    this.items[slot] = undefined
    this.boxes[4 * slot] = Number.NaN
  }

  /** Moves the box of an item. What is lost by rounding is given back on every side. */
  move(item: T, { x, y }: Readonly<Point>): void {
    const { boxes } = this
    const at = 4 * (item.areaSlot as number)
    const minX = boxes[at]
    const minY = boxes[at + 1]
    const maxX = boxes[at + 2]
    const maxY = boxes[at + 3]
    const slack = ROUNDING * Math.max(Math.abs(minX), Math.abs(minY), Math.abs(maxX), Math.abs(maxY), Math.abs(x + y))
    this.remove(item)
    this.enter(item, minX + x - slack, minY + y - slack, maxX + x + slack, maxY + y + slack)
  }

  clear(): void {
    this.items = []
    this.unused = []
    this.trees = []
    this.loose = []
  }

  search({ minX, minY, maxX, maxY }: Readonly<Bbox>): T[] {
    if (this.loose.length > MAX_LOOSE) this.settle()
    const { items, boxes, loose } = this
    const found: T[] = []
    const meets = (list: Float64Array, at: number) =>
      list[at] <= maxX && list[at + 1] <= maxY && list[at + 2] >= minX && list[at + 3] >= minY
    const visit = ({ slots, levels }: Tree, level: number, from: number, to: number) => {
      for (let i = from; i < to; i++) {
        if (!meets(levels[level], 4 * i)) continue
        const first = i * FAN
        if (level) {
          visit({ slots, levels }, level - 1, first, Math.min(first + FAN, levels[level - 1].length / 4))
          continue
        }
        const end = Math.min(first + FAN, slots.length)
        for (let n = first; n < end; n++) if (meets(boxes, 4 * slots[n])) found.push(items[slots[n]] as T)
      }
    }
    for (const tree of this.trees)
      visit(tree, tree.levels.length - 1, 0, (tree.levels.at(-1) as Float64Array).length / 4)
    for (const slot of loose) if (meets(boxes, 4 * slot)) found.push(items[slot] as T)
    return found
  }

  /** Puts the newcomers into a tree, together with those of trees that aren't much larger. */
  settle(): void {
    const { items, trees, unused } = this
    let slots = new Uint32Array(this.loose)
    this.loose = []
    while (trees.length && (trees.at(-1) as Tree).slots.length < 2 * slots.length) {
      const tree = (trees.pop() as Tree).slots
      const both = new Uint32Array(slots.length + tree.length)
      both.set(slots)
      both.set(tree, slots.length)
      slots = both
    }
    let count = 0
    for (let i = 0; i < slots.length; i++) {
      const slot = slots[i]
      if (items[slot]) slots[count++] = slot
      else unused.push(slot)
    }
    if (count) trees.push(this.build(slots.subarray(0, count)))
  }

  private build(slots: Uint32Array<ArrayBuffer>): Tree {
    const { boxes } = this
    const sorted = this.sort(slots)
    const levels: Float64Array[] = []
    let count = slots.length
    let boxAt = (i: number) => 4 * sorted[i]
    let inner = boxes
    do {
      const groups = new Float64Array(4 * Math.ceil(count / FAN))
      for (let group = 0; 4 * group < groups.length; group++) {
        let minX = Infinity
        let minY = Infinity
        let maxX = -Infinity
        let maxY = -Infinity
        const end = Math.min((group + 1) * FAN, count)
        for (let i = group * FAN; i < end; i++) {
          const at = boxAt(i)
          if (inner[at] < minX) minX = inner[at]
          if (inner[at + 1] < minY) minY = inner[at + 1]
          if (inner[at + 2] > maxX) maxX = inner[at + 2]
          if (inner[at + 3] > maxY) maxY = inner[at + 3]
        }
        groups[4 * group] = minX
        groups[4 * group + 1] = minY
        groups[4 * group + 2] = maxX
        groups[4 * group + 3] = maxY
      }
      levels.push(groups)
      count = groups.length / 4
      inner = groups
      boxAt = (i) => 4 * i
    } while (count > FAN)
    return { slots: sorted, levels }
  }

  /** By the places of their middles along the curve. The given list is used up. */
  private sort(slots: Uint32Array<ArrayBuffer>): Uint32Array {
    const { boxes } = this
    let left = Infinity
    let low = Infinity
    let right = -Infinity
    let high = -Infinity
    for (let i = 0; i < slots.length; i++) {
      const at = 4 * slots[i]
      const x = boxes[at] + boxes[at + 2]
      const y = boxes[at + 1] + boxes[at + 3]
      if (x < left) left = x
      if (x > right) right = x
      if (y < low) low = y
      if (y > high) high = y
    }
    const across = (CELLS - 1) / (right - left || 1)
    const up = (CELLS - 1) / (high - low || 1)
    const places = new Uint32Array(slots.length)
    for (let i = 0; i < slots.length; i++) {
      const at = 4 * slots[i]
      const x = Math.floor((boxes[at] + boxes[at + 2] - left) * across)
      const y = Math.floor((boxes[at + 1] + boxes[at + 3] - low) * up)
      places[i] = placeAlongCurve(x, y)
    }
    let from = { slots, places }
    let to = { slots: new Uint32Array(slots.length), places: new Uint32Array(slots.length) }
    for (let shift = 0; shift < 2 * CELL_BITS; shift += DIGIT_BITS) {
      const starts = new Uint32Array(DIGITS + 1)
      for (let i = 0; i < slots.length; i++) starts[((from.places[i] >>> shift) & (DIGITS - 1)) + 1]++
      for (let i = 0; i < DIGITS; i++) starts[i + 1] += starts[i]
      for (let i = 0; i < slots.length; i++) {
        const place = from.places[i]
        const next = starts[(place >>> shift) & (DIGITS - 1)]++
        to.slots[next] = from.slots[i]
        to.places[next] = place
      }
      ;[from, to] = [to, from]
    }
    return from.slots
  }
}
