import { ducts } from './ducts.ts'
import { house } from './house.ts'
import type { Scene } from './scene.ts'
import { water } from './water.ts'

export const scenes: readonly Scene[] = [house, water, ducts]
