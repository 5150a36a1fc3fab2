/*
 * Measures what drawing costs and labels entities for debugging. FrameMeter averages the frames
 * passed through measure() and writes the result on the page; DrawTimes gathers times per type
 * until markRenderPerformance() prints them to the console. drawDebugText turns an entity's
 * debugText into a text and returns its geometry for the caller to show.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { centerPos, countBboxMaxLength } from '#geometry/base/bboxMath.ts'

/** What a frame costs, in a corner of the page. */
export class FrameMeter {
  private readonly element: HTMLElement
  private frames = 0
  private cost = 0
  private since = performance.now()

  constructor(parent: HTMLElement) {
    this.element = parent.ownerDocument.createElement('output')
    Object.assign(this.element.style, {
      position: 'absolute',
      left: '8px',
      top: '8px',
      padding: '2px 6px',
      background: '#000a',
      color: '#8f8',
      font: '12px monospace',
      pointerEvents: 'none',
    })
    parent.append(this.element)
  }

  /** Hands on what the work of a frame answers. */
  measure<T>(work: () => T): T {
    const start = performance.now()
    const answer = work()
    const now = performance.now()
    this.frames++
    this.cost += now - start
    // The text changes at most twice a second. With 30 frames in 500 ms that cost 60 ms together
    // it reads 60 fps, 2.0 ms; counting the frame first keeps show() from dividing by zero.
    if (now - this.since >= 500) this.show(now)
    return answer
  }

  private show(now: number): void {
    const rate = (this.frames * 1000) / (now - this.since)
    this.element.textContent = `${rate.toFixed(0)} fps, ${(this.cost / this.frames).toFixed(1)} ms`
    this.frames = 0
    this.cost = 0
    this.since = now
  }

  dispose(): void {
    this.element.remove()
  }
}

/** How long the entities of each type took to draw. */
export class DrawTimes {
  private readonly types = new Map<string, { count: number; time: number }>()
  /**
   * Taken when the object is made, so the duration printed later also holds the pauses between
   * slices.
   */
  private readonly start = performance.now()
  private pushing = 0

  /** What it took to hand geometries to the canvas. */
  pushed(milliseconds: number): void {
    this.pushing += milliseconds
  }

  add(typeName: string, milliseconds: number): void {
    const known = this.types.get(typeName) ?? { count: 0, time: 0 }
    this.types.set(typeName, { count: known.count + 1, time: known.time + milliseconds })
  }

  markRenderPerformance(): void {
    // Shares are taken of this sum; if it is 0 the table divides by 1 and prints 0.0 instead of
    // NaN.
    const all = [...this.types.values()].reduce((sum, { time }) => sum + time, 0)
    console.log('Duration to create geometries: ', all)
    console.log('Duration to add geometries: ', this.pushing)
    console.log('Rerender duration: ', performance.now() - this.start)
    console.table(
      [...this.types].map(([typeName, { count, time }]) => ({
        typeName,
        数量: count,
        总耗时ms: time.toFixed(1),
        '耗时%': ((100 * time) / (all || 1)).toFixed(1),
        每个耗时ms: (time / count).toFixed(2),
      })),
    )
  }
}

type Labelled = DbEntity & { debugText?: string }

/** A text on the entity, for whoever looks for a fault. */
export function drawDebugText(
  entity: Labelled,
  renderer: EntityRenderer,
  options: RenderOptions,
): RenderGeometry | undefined {
  const { debugText, drawing } = entity
  // The label needs its class registered with this drawing; without it the entity goes unlabelled.
  if (!debugText || !drawing.classes.isRegisteredClass(ObjectNameEnum.MultiText)) return undefined
  const box = entity.bbox()
  // The letters are 3% of the box's greatest length: 210 gives floor(6.3) = 6, while 20 gives 0
  // and falls back to 1.
  const label = drawing.createPreviewEntity(ObjectNameEnum.MultiText, {
    delta: JSON.stringify([{ insert: debugText }]),
    alignment: 'middle',
    color: '#19c37d',
    fontFamily: 'Verdana',
    fontSize: Math.floor(0.03 * countBboxMaxLength(box)) || 1,
    lineSpacingFactor: 1,
    position: centerPos(box),
    rotate: 0,
    verticalMode: 2,
    width: 0,
    widthFactor: 1,
  })
  return label.draw(renderer, options)
}
