import { EventManager } from '#common/events.ts'

type Bound = { target: EventTarget; off: () => void }

/** What happens on the canvas and in its window, as events that commands, panels and the view itself listen to. */
export class BaseView {
  readonly events = {
    onMouseDown: new EventManager<[PointerEvent]>(),
    onMouseMove: new EventManager<[PointerEvent]>(),
    onMouseUp: new EventManager<[PointerEvent]>(),
    onMouseLeave: new EventManager<[PointerEvent]>(),
    onDoubleClick: new EventManager<[MouseEvent]>(),
    onWheel: new EventManager<[WheelEvent]>(),
    onContextMenu: new EventManager<[MouseEvent]>(),
  }
  readonly pageEvents = {
    onKeyDown: new EventManager<[KeyboardEvent]>(),
    onKeyUp: new EventManager<[KeyboardEvent]>(),
    onResize: new EventManager(),
  }
  private bound: Bound[] = []

  /** Hands the events of an element on. Returns the function that ends it. */
  protected bindEvent<E extends Event>(
    target: EventTarget,
    type: string,
    event: EventManager<[E]> | ((e: E) => void),
    options: AddEventListenerOptions = {},
  ): () => void {
    const listener = (e: Event) => (typeof event === 'function' ? event(e as E) : event.dispatch(e as E))
    target.addEventListener(type, listener, options)
    const off = () => target.removeEventListener(type, listener, options)
    this.bound.push({ target, off })
    return off
  }

  protected unBindEvents(target?: EventTarget): void {
    for (const one of this.bound) if (!target || one.target === target) one.off()
    this.bound = target ? this.bound.filter((one) => one.target !== target) : []
  }
}
