import { nextTurn } from '#common/slices.ts'

// Running all modules of the program in one go would hold up the page. Those that come after this one wait for their turn.
await nextTurn()
