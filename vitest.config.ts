import { availableParallelism } from 'node:os'
import { defineConfig } from 'vitest/config'

/** Programs that the server starts run from their sources. */
const execArgv = ['--import', new URL('tests/helpers/typescript.mjs', import.meta.url).href]

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'unit',
          include: ['{src,server,scripts,tests/helpers}/**/*.test.{ts,tsx}'],
          environment: 'node',
          execArgv,
          // Several tests start real servers, which takes its time on a busy machine.
          testTimeout: 30_000,
          hookTimeout: 30_000,
          setupFiles: ['tests/helpers/setup.ts'],
          // Test files of one worker share the loaded program, so nothing that a test replaces may outlive it.
          isolate: false,
          restoreMocks: true,
          unstubGlobals: true,
        },
      },
      {
        test: {
          name: 'browser',
          sequence: { groupOrder: 1 },
          include: ['tests/browser/**/*.test.ts'],
          environment: 'node',
          execArgv,
          testTimeout: 120_000,
          hookTimeout: 120_000,
          globalSetup: ['tests/helpers/browserSetup.ts'],
          setupFiles: ['tests/helpers/browserFile.ts'],
          // The files of a worker share its browser.
          isolate: false,
          restoreMocks: true,
          unstubGlobals: true,
          // A browser without a graphics card keeps more than one core busy, and gestures are timed.
          maxWorkers: Math.max(1, Math.floor(availableParallelism() / 2)),
          // A busy machine takes more than the usual second to draw what is waited for.
          expect: { poll: { timeout: 15_000 } },
        },
      },
    ],
  },
})
