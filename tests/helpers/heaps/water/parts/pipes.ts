/*
 * Draws runs of pipes as pieces that share their end points, wherever a branch comes in or the run
 * turns. Pieces that meet also agree in height, so whoever moves one end has to move its
 * neighbours.
 */
import type { Pen } from '#server/sample/pen.ts'
import { part, pipe } from '../objects.ts'

/** Pipes under a ceiling: mains side by side, branches that pass over them, drains below, a ring of sprinklers. */

/** Branches divide the main from which they come. */
function drawSupply(pen: Pen): void {
  const main = { height: 3, diameter: 50 }
  pipe(pen, '给水', [0, 0], [3000, 0], main)
  pipe(pen, '给水', [3000, 0], [9000, 0], { ...main, label: true })
  pipe(pen, '给水', [9000, 0], [12_000, 0], { ...main, flow: true })
  pipe(pen, '给水', [3000, 0], [3000, 4000], { height: 3, label: true })
  pipe(pen, '给水', [9000, 0], [9000, 4000], { height: 3, label: true })

  pipe(pen, '热给水', [0, -800], [5000, -800], { height: 3, diameter: 40, label: true })
  pipe(pen, '热给水', [5000, -800], [12_000, -800], { height: 3, diameter: 40, flow: true })
  // Crosses the cold main at [5000, 0], where both are at 3 metres, so the rank has to tell which
  // one passes over.
  pipe(pen, '热给水', [5000, -800], [5000, 4000], { height: 3, rank: 1, diameter: 20, label: true })
}

function drawDrains(pen: Pen): void {
  const drain = { diameter: 110 }
  // Falls by 0.08 over 6 metres. It ends at -0.48, where the next piece begins and the branch
  // comes in.
  pipe(pen, '污水', [7000, 4000], [7000, -2000], { ...drain, height: [-0.4, -0.48], label: true })
  pipe(pen, '污水', [7000, -2000], [7000, -4000], { ...drain, height: [-0.48, -0.5], flow: true })
  pipe(pen, '污水', [6000, -1000], [7000, -2000], { ...drain, height: [-0.45, -0.48] })
  // Round a corner of the building.
  pipe(pen, '雨水', [-1500, 4000], [-1500, -2000], { height: -0.8, diameter: 160, label: true })
  // Goes 2000 across and 2000 down, so a radius of 2000 makes exactly a quarter of a circle.
  pipe(pen, '雨水', [-1500, -2000], [500, -4000], { height: -0.8, diameter: 160, radius: 2000 })
  pipe(pen, '雨水', [500, -4000], [12_000, -4000], { height: -0.8, diameter: 160, flow: true })
}

function drawSprinklers(pen: Pen): void {
  const ring = { height: 2.8, diameter: 32 }
  pipe(pen, '喷淋', [2000, 2700], [10_000, 2700], { ...ring, label: true })
  // The ends are 1000 apart, twice the radius, which makes a half circle.
  pipe(pen, '喷淋', [10_000, 2700], [10_000, 3700], { ...ring, radius: 500 })
  pipe(pen, '喷淋', [10_000, 3700], [2000, 3700], ring)
  pipe(pen, '喷淋', [2000, 3700], [2000, 2700], { ...ring, radius: 500 })
}

export default part({
  layers: ['管线', '文字'],
  draw(pen) {
    drawSupply(pen)
    drawDrains(pen)
    drawSprinklers(pen)
  },
})
