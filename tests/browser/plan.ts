import type { TestObject } from '#testing/server.ts'

const red = '#ff0000'
export const green = '#00ff00'

/** Far from the origin, where coarse numbers would make lines tremble. */
export const x0 = 4_000_000
export const y0 = 5_000_000

export const line = (x1: number, y1: number, x2: number, y2: number, color: string): TestObject => ({
  typeName: 'line',
  x1: x0 + x1,
  y1: y0 + y1,
  x2: x0 + x2,
  y2: y0 + y2,
  color,
})

/** Three sides of a room. */
export const plan = [line(0, 0, 1000, 0, red), line(0, 0, 0, 500, green), line(0, 500, 1000, 500, red)]
export const onRed = { x: x0 + 500, y: y0 }
export const onGreen = { x: x0, y: y0 + 250 }
export const beside = { x: x0 + 500, y: y0 + 250 }
