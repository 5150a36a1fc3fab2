import { Disposers } from '#common/disposers.ts'
import { EventManager } from '#common/events.ts'
import { shortcutLetter } from '#common/page/typing.ts'
import type { CommandAttrs, InputService, RunningCommand } from '../ports.ts'

export type TypedInput = Pick<InputService, 'setEdgesTextInput' | 'events'>

export type PointerEvents = Record<'onMouseMove' | 'onMouseDown' | 'onMouseUp', EventManager<[PointerEvent]>>

/** Runs in place of a command whose code is still on its way, and keeps for it what is typed and clicked meanwhile. */
export class ComingCommand implements RunningCommand {
  readonly endEvent = new EventManager()
  activeState = false
  private readonly given: (KeyboardEvent | PointerEvent)[] = []
  private readonly ends = new Disposers()

  /** The command itself runs now, or nothing does. */
  arrive = (): void => {}
  readonly arrived = new Promise<void>((resolve) => {
    this.arrive = resolve
  })

  constructor(
    public attrs: CommandAttrs,
    private readonly fetch: (self: ComingCommand) => Promise<unknown>,
    /** Of the canvas. */
    private readonly pointer?: PointerEvents,
  ) {
    const keep = (event: PointerEvent) => {
      if (event.button === 0) this.given.push(event)
    }
    if (pointer) this.ends.addAll([pointer.onMouseDown, pointer.onMouseUp].map((one) => one.addEventListener(keep)))
  }

  execute(): Promise<unknown> {
    return this.fetch(this)
  }
  cancel(): void {
    this.ends.clear()
  }

  onKeyDown(event: KeyboardEvent): boolean {
    const { key, ctrlKey, altKey, metaKey } = event
    const isKept =
      key.length === 1 || ['Enter', 'Tab', 'Backspace'].includes(key) || (key === 'Escape' && this.endsClicks())
    const isAll = shortcutLetter(event) === 'a'
    if (!isAll && (ctrlKey || altKey || metaKey || !isKept)) return false
    event.preventDefault()
    this.given.push(event)
    return true
  }

  /** Esc after some clicks ends what they have drawn, and a second one the command. Alone, or pressed again, it means this wait. */
  private endsClicks(): boolean {
    const escapes = this.given.filter((event) => 'key' in event && event.key === 'Escape')
    return this.given.length > 0 && escapes.length < 2
  }

  /** Types and clicks it all again. It may end the command, and the rest is for the next one. */
  handOver(running: () => RunningCommand | undefined, input: TypedInput): void {
    this.ends.clear()
    let text = ''
    const write = (next: string) => {
      text = next
      input.setEdgesTextInput?.(text, false)
      input.events?.onTyped.dispatch()
    }
    for (const event of this.given) {
      const command = running()
      if (!('key' in event)) this.clickAgain(event)
      else if (command instanceof ComingCommand) command.onKeyDown(event)
      else if (command?.takesKey?.(event)) continue
      else if (event.ctrlKey || event.metaKey) command?.onKeyDown?.(event)
      else if (event.key === 'Escape') {
        pressAgain(event)
        text = ''
      } else if (event.key === 'Backspace') write(text.slice(0, -1))
      else if (event.key.length === 1 && event.key !== ' ') {
        // Brings the field that takes names of commands.
        if (!command) pressAgain(event)
        write(text + event.key)
      } else if (command ? command.onKeyDown?.(event) : pressAgain(event)) text = ''
      else if (event.key === ' ') write(`${text} `)
    }
  }

  private clickAgain(event: PointerEvent): void {
    const { pointer } = this
    if (event.type === 'pointerup') pointer?.onMouseUp.dispatch(event)
    else {
      // The command has to know where the pointer is before it is pressed there.
      pointer?.onMouseMove.dispatch(event)
      pointer?.onMouseDown.dispatch(event)
    }
  }
}

/** Without a command it is the page that knows what a key means. What was written has the keyboard by now. */
function pressAgain({ target, type, key, code }: KeyboardEvent): boolean {
  const focused = (target as Partial<Node> | null)?.ownerDocument?.activeElement ?? target
  focused?.dispatchEvent(new KeyboardEvent(type, { key, code, bubbles: true, cancelable: true }))
  return true
}
