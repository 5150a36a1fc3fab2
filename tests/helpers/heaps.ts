import { openServices } from '#server/services.ts'
import { drawNew } from '#server/sample/sample.ts'
import structure from './heaps/structure/drawing.ts'
import water from './heaps/water/drawing.ts'
import type { TestServer } from './server.ts'

/** Drawings with one of each thing that a discipline has, side by side. */
const heaps = { structure, water }

/** A new one, by its identifier. */
export function newHeap(server: TestServer, name: keyof typeof heaps): string {
  const { accounts, drawings, close } = openServices(server.dataDir)
  try {
    return drawNew(drawings, accounts.owner(), { name, draw: heaps[name] }).id
  } finally {
    close()
  }
}
