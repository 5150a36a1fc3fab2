import { localTexts, readLocal, type TextStorage, writeLocal } from '#common/page/storage.ts'

/** Where a floating panel stands, in page pixels. */
export interface PanelBox {
  x: number
  y: number
  w?: number
  h?: number
}

export interface SaveOptions {
  key?: string
  position?: boolean
  size?: boolean
}

/** A text alone names the place that several panels share. */
export const readSaveOptions = (given: SaveOptions | string | undefined): SaveOptions | undefined =>
  typeof given === 'string' ? { key: given, position: true } : given

export interface PanelStart {
  left?: number
  top?: number
  width?: number
  height?: number
}

interface PageSize {
  width: number
  height: number
  /** Where the canvas begins, behind and below the bars. */
  canvas?: { left: number; top: number }
}

/** From the bars to a panel that has never been moved. */
const BESIDE_BARS = 12

/** A panel that was dragged to the lower edge keeps at least its title in reach. */
const LOWER_MARGIN = 30

/** The last place of the panel, pulled back into the page. */
export function startBox(
  start: PanelStart,
  page: PageSize,
  save: SaveOptions = {},
  storage: TextStorage = localTexts,
): PanelBox {
  const stored = save.key ? readLocal<Partial<PanelBox> | null>(save.key, null, storage) : null
  const size = (kept?: number, given?: number) => (save.size && kept) || given
  const w = size(stored?.w, start.width)
  const h = size(stored?.h, start.height)
  const { left, top } = page.canvas ?? { left: -BESIDE_BARS, top: -BESIDE_BARS }
  let x = Math.max(0, stored?.x ?? Math.max(left + BESIDE_BARS, start.left ?? 0))
  let y = Math.max(0, stored?.y ?? Math.max(top + BESIDE_BARS, start.top ?? 0))
  if (save.position) {
    if (w !== undefined) x = Math.max(0, Math.min(x, page.width - w))
    if (h !== undefined) y = Math.max(0, Math.min(y, page.height - h - LOWER_MARGIN))
  }
  return { x, y, w, h }
}

export function saveBox({ x, y, w, h }: PanelBox, save: SaveOptions = {}, storage: TextStorage = localTexts): void {
  if (!save.key) return
  writeLocal(save.key, { ...(save.position ? { x, y } : {}), ...(save.size ? { w, h } : {}) }, storage)
}

const SMALLEST = 120

/** However it was moved, its title can be reached. */
export function insidePage(box: PanelBox, page: PageSize): PanelBox {
  return {
    ...box,
    x: Math.max(0, Math.min(box.x, page.width - SMALLEST)),
    y: Math.max(0, Math.min(box.y, page.height - LOWER_MARGIN)),
  }
}

/** Edges are named by "n", "e", "s" and "w"; the others stay where they are. */
export function resizedBox({ x, y, w, h }: Required<PanelBox>, edges: string, dx: number, dy: number): PanelBox {
  const width = Math.max(SMALLEST, w + (edges.includes('e') ? dx : edges.includes('w') ? -dx : 0))
  const height = Math.max(SMALLEST, h + (edges.includes('s') ? dy : edges.includes('n') ? -dy : 0))
  return {
    x: edges.includes('w') ? x + w - width : x,
    y: edges.includes('n') ? y + h - height : y,
    w: width,
    h: height,
  }
}
