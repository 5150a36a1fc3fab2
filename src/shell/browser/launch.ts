import { type ChildProcess, spawn } from 'node:child_process'
import { join } from 'node:path'
import type { Readable, Writable } from 'node:stream'
import type { Config } from '../config.ts'
import { APP_ORIGIN } from '../protocol.ts'
import { BrowserPipe } from './pipe.ts'

export interface Browser {
  pipe: BrowserPipe
  /** Completes with its exit code when its last window is closed. */
  ended: Promise<number | null>
}

const flags = (port: number, profile: string) => [
  `--app=${APP_ORIGIN}/`,
  '--remote-debugging-pipe',
  `--user-data-dir=${profile}`,
  `--host-resolver-rules=MAP *.velmora.localhost 127.0.0.1:${port}`,
  // Without it the browser puts a warning about the rule above into the window at every start.
  '--test-type',
  // Drawings run in a process of their own: a large one doesn't hold up the tabs, and can't reach the program's pages.
  `--isolate-origins=${APP_ORIGIN}`,
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-mode',
  '--window-size=1440,900',
]

/** Starts the installed browser with a window that shows nothing but the program. */
export async function launchBrowser(
  { browser, browserFlags, paths }: Pick<Config, 'browser' | 'browserFlags' | 'paths'>,
  port: number,
): Promise<Browser> {
  const args = [...flags(port, join(paths.userData, 'browser')), ...browserFlags]
  const child: ChildProcess = spawn(browser, args, { stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'] })
  const ended = new Promise<number | null>((resolve) => child.once('close', resolve))
  await new Promise((resolve, reject) => child.once('spawn', resolve).once('error', reject))
  return { pipe: new BrowserPipe(child.stdio[3] as Writable, child.stdio[4] as Readable), ended }
}
