/*
 * Works out grid lines for a region and keeps them as geometry in a container. The view calls the
 * update on each redraw while the grid is on, and it returns early as long as the last drawn
 * region still serves. Otherwise the container is emptied and refilled for a larger region. The
 * record of what was drawn decides both whether to redraw and whether there is anything to clear.
 */
import type { EntityRenderer } from '#database/core/objects/renderer.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import type { GpuContainer } from '#render/canvas.ts'
import type { SnapSetting } from '../settings/defaults.ts'

type GridSetting = SnapSetting['grid']

/** Lines that lie closer together on the screen would be a grey area. */
const CLOSEST = 8

export interface GridLines {
  minor: Point[][]
  major: Point[][]
}

/** The lines of the grid in a region; the farther away one is, the fewer are drawn. */
export function gridLines(region: Bbox, { gridSpace, majorLine }: GridSetting, scale: number): GridLines {
  const lines: GridLines = { minor: [], major: [] }
  const { every } = majorLine
  const add = (space: number, from: number, to: number, line: (at: number) => Point[]) => {
    // A step of zero would never reach the closest distance and the loop below would not end;
    // written this way, the test turns NaN away too.
    if (!(space > 0) || !(scale > 0)) return
    let step = space
    // With space 10, every 5 and scale 0.1, lines would lie 1 pixel apart, so the step grows to 50
    // (5 pixels) and then 250 (25 pixels).
    while (step * scale < CLOSEST) step *= every
    // Counting from the origin keeps lines in place whatever the region: from -120 with step 50, i
    // starts at -2, which is -100. Multiples of every, zero included, are major.
    for (let i = Math.ceil(from / step); i * step <= to; i++) lines[i % every ? 'minor' : 'major'].push(line(i * step))
  }
  const { minX, minY, maxX, maxY } = region
  add(gridSpace.x, minX, maxX, (x) => [
    { x, y: minY },
    { x, y: maxY },
  ])
  add(gridSpace.y, minY, maxY, (y) => [
    { x: minX, y },
    { x: maxX, y },
  ])
  return lines
}

const contains = (outer: Bbox, inner: Bbox) =>
  outer.minX <= inner.minX && outer.minY <= inner.minY && outer.maxX >= inner.maxX && outer.maxY >= inner.maxY

/** The drawn grid. It reaches beyond the screen, so that most movements find it there already. */
export class ViewGrid {
  private shown?: { region: Bbox; scale: number; setting: string }

  constructor(
    readonly container: GpuContainer,
    private readonly renderer: EntityRenderer,
  ) {}

  update(visible: Bbox, scale: number, setting: GridSetting): void {
    const text = JSON.stringify(setting)
    const { shown } = this
    const ratio = shown ? scale / shown.scale : 0
    // Zooming to half or double the drawn scale forces a redraw, because the spacing depends on
    // the scale.
    if (shown?.setting === text && contains(shown.region, visible) && ratio > 0.5 && ratio < 2) return
    const width = visible.maxX - visible.minX
    const height = visible.maxY - visible.minY
    const region = {
      minX: visible.minX - width,
      minY: visible.minY - height,
      maxX: visible.maxX + width,
      maxY: visible.maxY + height,
    }
    // Must come before the new record is stored, since it resets that record.
    this.remove()
    this.shown = { region, scale, setting: text }
    const { minor, major } = gridLines(region, setting, scale)
    for (const [lines, { color, opacity }] of [
      [minor, setting.minorLine],
      [major, setting.majorLine],
    ] as const)
      for (const geometry of this.renderer.drawLines(lines, { color, opacity }))
        this.container.addGeometryToCache(geometry)
    this.container.pushCacheToContainer()
  }

  remove(): void {
    if (this.shown) this.container.clear()
    this.shown = undefined
  }
}
