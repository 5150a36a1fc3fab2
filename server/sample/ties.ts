import { TypeEnum } from '#common/objectTypes.ts'
import type { Pen, Store } from './pen.ts'

/** The names of what a dimension measures, wherever they stand in its record. */
function namesIn(value: unknown, found = new Set<string>()): Set<string> {
  if (Array.isArray(value)) for (const one of value) namesIn(one, found)
  else if (typeof value === 'object' && value !== null)
    for (const [field, inner] of Object.entries(value)) {
      if (field === 'on') for (const name of inner as string[]) found.add(name)
      else namesIn(inner, found)
    }
  return found
}

/**
 * Draws things of which some follow others. What is followed names its followers, though it is written before them: so
 * all is drawn once to learn the identifiers, and then for good. `last` is the object that was written last.
 */
export function drawWithFollowers(pen: Pen, last: string, draw: (pen: Pen) => void): void {
  const [, hash, index] = last.split(':')
  const numbered = (write: (id: string, ...given: Parameters<Store>) => string): Store => {
    let next = Number(index)
    return (type, attrs) => write(`${TypeEnum[type]}:${hash}:${++next}`, type, attrs)
  }
  const followers = new Map<string, string[]>()
  draw(
    pen.trial(
      numbered((id, _type, attrs) => {
        for (const name of namesIn(attrs)) followers.set(name, [...(followers.get(name) ?? []), id])
        return id
      }),
    ),
  )
  const write = numbered((id, type, attrs) => {
    const reactorIds = followers.get(id)
    return pen.write(type, { ...attrs, ...(reactorIds && { reactorIds }) })
  })
  draw(pen.writing(write))
}
