/*
 * Checks which groups of classes LaterClasses fetches and when, with a real class manager and
 * three made-up features whose loaders note each call. program() makes the manager's fetch that of
 * the tested object, so the first test reaches it through need(), while the second goes through
 * awaitedBy().
 */
import { expect, test, vi } from 'vitest'
import { createObjectClassManager } from '#common/program/classManager.ts'
import { LaterClasses } from './laterClasses.ts'

const classOf = (typeName: string) =>
  class {
    static readonly typeName = typeName
  }

function program() {
  const classes = createObjectClassManager()
  const fetched: string[] = []
  const feature = (folder: string, typeName: string) => ({
    folder,
    laterClasses: async () => {
      fetched.push(typeName)
      return [classOf(typeName)]
    },
  })
  const features = [
    feature('plugins/arch/walls', 'wall'),
    feature('plugins/hvac/ducts', 'duct'),
    feature('plugins/shared/labels', 'label'),
  ]
  // No list names 'duct' or 'label', so a drawing that needs one of them can't be led to a
  // discipline and has to fetch all.
  const names = { '../../plugins/arch/shared/names.ts': { Types: { Wall: 'wall' } }, '../../plugins/hvac/names.ts': {} }
  const later = new LaterClasses(classes, features, names)
  classes.fetch = later.fetch
  return { classes, later, fetched, features }
}

test('a drawing waits for the discipline that knows its types, and for all when none does', async () => {
  const { classes, fetched } = program()
  await classes.need(new Set())
  expect(fetched).toEqual([])
  await classes.need(new Set(['wall']))
  await classes.need(new Set(['wall']))
  expect(fetched).toEqual(['wall'])
  await classes.need(new Set(['label']))
  // The promise for 'wall' is kept, so the fetch of all adds only the other two.
  expect(fetched).toEqual(['wall', 'duct', 'label'])
  expect(classes.isCustomClass('duct')).toBe(true)
})

test('a command runs when all classes are there; what could not be fetched is asked for again', async () => {
  const { later, features, classes } = program()
  class Cmd {}
  // Works after the constructor has run, because the loader is read from the feature at the time
  // of the fetch.
  const fetch = vi.spyOn(features[0], 'laterClasses').mockRejectedValueOnce(new Error('no connection'))
  const { cmd } = later.awaitedBy({ name: 'draw', cmd: { loaded: Cmd, load: async () => Cmd } })
  if (typeof cmd === 'function') throw new Error('It has to wait')
  await expect(cmd.load()).rejects.toThrow('no connection')
  expect(cmd.loaded).toBeUndefined()
  expect(await cmd.load()).toBe(Cmd)
  expect(cmd.loaded).toBe(Cmd)
  // The failed promise is forgotten, hence the second call.
  expect(fetch).toHaveBeenCalledTimes(2)
  expect(classes.isRegisteredClass('wall')).toBe(true)
})
