import { facade, insulation, openingsOn, type Side, walls } from './house.ts'
import type { Pen } from '../pen.ts'
import type { Pt } from '../regions.ts'
import { hatch, outline, type Shape } from '../records.ts'

/** The insulation of one facade, which meets that of the next ones at a mitre. */
function insulationOf(side: Side): Shape[] {
  const isLevel = side === 'south' || side === 'north'
  const [along, across] = isLevel ? [facade.x, facade.y] : [facade.y, facade.x]
  const isFirst = side === 'south' || side === 'west'
  const outer = isFirst ? across[0] : across[1]
  const inner = isFirst ? outer + insulation : outer - insulation
  const place = (at: number, into: number): Pt => (isLevel ? [at, into] : [into, at])
  const stops = [along[0], ...openingsOn(side).flat(), along[1]]
  return stops.flatMap((from, i) => {
    if (i % 2) return []
    const to = stops[i + 1]
    const innerFrom = i ? from : from + insulation
    const innerTo = i + 2 < stops.length ? to : to - insulation
    const corners = [place(from, outer), place(to, outer), place(innerTo, inner), place(innerFrom, inner)]
    return hatch([outline(corners)], {
      pattern: 'INSULATION',
      // The pattern is 12 high.
      scale: insulation / 12,
      angle: isLevel ? 0 : Math.PI / 2,
      origin: place(0, outer),
    })
  })
}

/** What forms the facades, by its corners. */
export type Facades = readonly { id: string; corners: readonly Pt[] }[]

export function drawWalls(pen: Pen): Facades {
  for (const side of ['south', 'east', 'north', 'west'] as const) pen.draw('Insulation', ...insulationOf(side))
  const ids = pen.draw('Insulation', ...walls.insulation.map((corners) => outline(corners)))
  pen.draw('Partitions', ...walls.partitions.map((corners) => outline(corners)))
  const order: Record<string, number> = {}
  for (const corners of walls.masonry) {
    const wall = outline(corners)
    const [id] = pen.draw('Walls', wall)
    // Follows the wall when somebody drags a corner.
    const follows = { associative: true, assocIds: [[id]] }
    const [hatchId] = pen.draw('Wall hatch', hatch([wall], { pattern: 'ANSI31', scale: 30, ...follows }))
    // A click on the edge means the wall, so the hatch goes below it.
    const [above, below] = [indexOf(hatchId), indexOf(id)]
    Object.assign(order, { [below]: above, [above]: below })
  }
  pen.write('sortentsTable', { idSortMap: order })
  return walls.insulation.map((corners, i) => ({ id: ids[i], corners }))
}

const indexOf = (id: string): number => Number(id.slice(id.lastIndexOf(':') + 1))
