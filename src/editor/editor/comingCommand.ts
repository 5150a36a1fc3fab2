import { EventManager } from '#common/events.ts'
import type { CommandAttrs, InputService, RunningCommand } from '../ports.ts'

export type TypedInput = Pick<InputService, 'setEdgesTextInput' | 'events'>

/** Runs in place of a command whose code is still on its way, and keeps for it what is typed meanwhile. */
export class ComingCommand implements RunningCommand {
  readonly endEvent = new EventManager()
  activeState = false
  private readonly keys: KeyboardEvent[] = []

  /** The command itself runs now, or nothing does. */
  arrive = (): void => {}
  readonly arrived = new Promise<void>((resolve) => {
    this.arrive = resolve
  })

  constructor(
    public attrs: CommandAttrs,
    private readonly fetch: (self: ComingCommand) => Promise<unknown>,
  ) {}

  execute(): Promise<unknown> {
    return this.fetch(this)
  }
  cancel(): void {}

  onKeyDown(event: KeyboardEvent): boolean {
    const { key, ctrlKey, altKey, metaKey } = event
    if (ctrlKey || altKey || metaKey || !(key.length === 1 || key === 'Enter' || key === 'Backspace')) return false
    event.preventDefault()
    this.keys.push(event)
    return true
  }

  /** Types it all again. */
  handOver(command: RunningCommand, input: TypedInput): void {
    let text = ''
    const write = (next: string) => {
      text = next
      input.setEdgesTextInput?.(text, false)
      input.events?.onTyped.dispatch()
    }
    for (const event of this.keys) {
      if (event.key === 'Backspace') write(text.slice(0, -1))
      else if (event.key.length === 1 && event.key !== ' ') write(text + event.key)
      else if (command.onKeyDown?.(event)) text = ''
      else if (event.key === ' ') write(`${text} `)
    }
  }
}
