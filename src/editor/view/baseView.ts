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

  /** Ends everything that was bound to the element. */
  protected unBindEvent(target: EventTarget): void {
    for (const one of this.bound) if (one.target === target) one.off()
    this.bound = this.bound.filter((one) => one.target !== target)
  }

  /** What `isTaken` answers for has had its effect already. */
  protected delegateEvents(element: HTMLElement, isTaken: (event: PointerEvent) => boolean): void {
    const { events } = this
    const others = (manager: EventManager<[PointerEvent]>) => (event: PointerEvent) => {
      if (!isTaken(event)) manager.dispatch(event)
    }
    this.bindEvent(element, 'pointerdown', others(events.onMouseDown))
    this.bindEvent(element, 'pointermove', others(events.onMouseMove))
    this.bindEvent(element.ownerDocument, 'pointermove', this.shortcut(element, events.onMouseMove), { capture: true })
    this.bindEvent(element, 'pointerup', others(events.onMouseUp))
    this.bindEvent(element, 'pointerleave', events.onMouseLeave)
    this.bindEvent(element, 'dblclick', events.onDoubleClick)
    this.bindEvent(element, 'wheel', events.onWheel, { passive: false })
    this.shortenWheel(element)
    this.bindEvent(element, 'contextmenu', events.onContextMenu)
  }

  /** Around the canvas only those who drag something follow the pointer, and the way through everything is long. */
  private shortcut<E extends MouseEvent>(element: HTMLElement, manager: EventManager<[E]>) {
    return (event: E) => {
      if (event.target !== element || event.buttons) return
      event.stopPropagation()
      manager.dispatch(event)
    }
  }

  /** Only while the pointer is over the canvas: elsewhere the browser would wait for the page before it scrolls. */
  private shortenWheel(element: HTMLElement): void {
    const page = element.ownerDocument
    const options = { capture: true, passive: false }
    const listener = this.shortcut(element, this.events.onWheel)
    const off = () => page.removeEventListener('wheel', listener, options)
    this.bindEvent(element, 'pointerenter', () => page.addEventListener('wheel', listener, options))
    this.bindEvent(element, 'pointerleave', off)
    this.bound.push({ target: element, off })
  }

  protected unDelegateEvents(element: HTMLElement): void {
    this.unBindEvent(element)
    this.unBindEvent(element.ownerDocument)
  }
  protected delegatePageEvents(page: Window): void {
    this.bindEvent(page, 'keydown', this.pageEvents.onKeyDown)
    this.bindEvent(page, 'keyup', this.pageEvents.onKeyUp)
  }
  protected unDelegatePageEvents(page: Window): void {
    this.unBindEvent(page)
  }
}
