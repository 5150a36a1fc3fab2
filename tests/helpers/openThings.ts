/*
 * Keeps a list, inside a page, of what was opened and not yet closed. The init script runs before
 * the page's own scripts and wraps the browser's functions for opening and closing, which enter
 * things in the one map `held` and take them out again. `countOpenThings` therefore has to be
 * called on the context before the page loads; `openThings` asks the page for the list at any time
 * after.
 */
import type { BrowserContext, Page } from 'playwright-core'

/** What a page holds open: listeners, intervals, observers, connections. Each is named after the functions that opened it. */

declare global {
  interface Window {
    openThings?: () => string[]
  }
}

/** For `prepare` of `program.open`: the page keeps count from its start. */
export const countOpenThings = async (context: BrowserContext): Promise<void> => {
  await context.addInitScript(() => {
    const held = new Map<unknown, { what: string; element?: Node }>()
    // `entry` is the wrapper that was called: the trace starts at its caller. What is already held
    // keeps its first trace, just as the browser ignores a listener that is added twice.
    const hold = (key: unknown, what: string, entry: () => unknown, element?: Node) => {
      if (held.has(key)) return
      const trace = { stack: '' }
      // Without the frames of this file.
      Error.captureStackTrace(trace, entry)
      // Takes the names of functions from the lines of the trace; frames without a name don't
      // match. The nearest three are kept, as in "interval by start < open < run".
      const callers = [...trace.stack.matchAll(/at (?:new |async )?(\S+) \(/g)].map(([, name]) => name)
      held.set(key, { what: `${what} by ${callers.slice(0, 3).join(' < ')}`, element })
    }
    /** Runs before each call of a method. */
    const before = (owner: any, method: string, note: (self: any, args: any[], entry: () => unknown) => void) => {
      // The original is called with the same `this` and arguments and its answer handed on, so the
      // page notices nothing.
      const original = owner[method]
      owner[method] = function entry(this: any, ...args: any[]) {
        note(this, args, entry as () => unknown)
        return original.apply(this, args)
      }
    }

    // Gives targets and functions a number for use in a text key. Being weak, it doesn't keep them
    // from being collected.
    const numbers = new WeakMap<object, number>()
    let count = 0
    const listener = (target: object, [type, fn, options]: any[]) => {
      for (const thing of [target, fn]) if (!numbers.has(thing)) numbers.set(thing, ++count)
      return [numbers.get(target), type, numbers.get(fn), Boolean(options?.capture ?? options)].join(' ')
    }
    before(EventTarget.prototype, 'addEventListener', (target = self, args, entry) => {
      // Those of elements go with these.
      const stays = (target === self || target === document) && !args[2]?.once && !args[2]?.signal
      // Listeners with `once` or a `signal` can go without `removeEventListener`, so they would
      // seem open for ever.
      if (stays && args[1]) hold(listener(target, args), `listener of ${args[0]}`, entry)
    })
    before(EventTarget.prototype, 'removeEventListener', (target = self, args) => {
      if (args[1]) held.delete(listener(target, args))
    })

    // Taken out first: the wrapper would otherwise call itself.
    const { setInterval } = self
    self.setInterval = function entry(...args: Parameters<typeof setInterval>) {
      const id = setInterval(...args)
      hold(`interval ${id}`, 'interval', entry as () => unknown)
      return id
    } as typeof setInterval
    before(self, 'clearInterval', (_self, [id]) => held.delete(`interval ${id}`))

    for (const { prototype } of [ResizeObserver, MutationObserver, IntersectionObserver]) {
      // The observer itself is the key, so it counts once however many elements it watches, with
      // the first of them.
      before(prototype, 'observe', (observer, [element], entry) => hold(observer, 'observer', entry, element))
      before(prototype, 'disconnect', (observer) => held.delete(observer))
    }
    for (const [kind, end] of [
      ['WebSocket', 'close'],
      ['BroadcastChannel', 'close'],
      ['Worker', 'terminate'],
    ] as const) {
      before(self[kind].prototype, end, (thing) => held.delete(thing))
      // These are opened with `new`, so the constructor is wrapped and not a method. The real
      // object is returned, and its closing method, wrapped above, finds it by identity.
      self[kind] = new Proxy<any>(self[kind], {
        construct: function entry(target, args) {
          const thing = new target(...args)
          hold(thing, kind, entry as () => unknown)
          return thing
        },
      })
    }
    self.openThings = () =>
      [...held.values()]
        // An observer goes with its element; the browser's driver listens too.
        .filter(({ what, element }) => element?.isConnected !== false && !what.includes('InjectedScript'))
        .map(({ what }) => what)
        .sort()
  })
}

/**
 * A page without the init script answers with an empty list, which looks the same as nothing being
 * open.
 */
export const openThings = (page: Page): Promise<string[]> => page.evaluate(() => self.openThings?.() ?? [])
