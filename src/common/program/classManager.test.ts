/*
 * Checks a registry that makes objects by type name and keeps custom classes apart from those that
 * the server knows. The classes below extend one another in a chain, and each test fills a
 * registry of its own, so no names carry over.
 */
import { expect, test } from 'vitest'
import { createObjectClassManager } from './classManager.ts'

class Entity {
  static readonly typeName: string = 'entity'
  constructor(
    readonly attrs: object,
    readonly drawing: unknown,
  ) {}
}
class Polyline extends Entity {
  static override readonly typeName: string = 'polyline'
  static readonly drawingAttributeName: string = 'polylines'
}
/**
 * It names no list itself: the static `drawingAttributeName` is inherited from Polyline, and so
 * walls share "polylines".
 */
class Wall extends Polyline {
  static override readonly typeName: string = 'wall'
}
class CurvedWall extends Wall {
  static override readonly typeName: string = 'curvedWall'
}

test('objects are made by type name from their record and drawing', () => {
  const classes = createObjectClassManager()
  classes.registerClass('polyline', Polyline)
  const drawing = {}
  const made = classes.create('polyline', { id: 1 }, drawing) as Polyline
  expect(made).toBeInstanceOf(Polyline)
  expect([made.attrs, made.drawing]).toEqual([{ id: 1 }, drawing])
  expect(() => classes.create('line', {}, drawing)).toThrow(
    "Unknown model type: 'line', please register it before using it!",
  )
  // The taken name throws before it is noted as custom, so the check after it still gives false.
  expect(() => classes.registerCustomClass('polyline', Wall)).toThrow("Duplicated drawing object type: 'polyline'!")
  expect(classes.isCustomClass('polyline')).toBe(false)
})

test('a custom class travels as the nearest class that the server knows', () => {
  const classes = createObjectClassManager()
  for (const builtIn of [Entity, Polyline]) classes.registerModel(builtIn)
  for (const custom of [Wall, CurvedWall]) classes.registerModel(custom, false)
  // This second call is ignored because the name is taken; otherwise Wall would count as known to
  // the server.
  classes.registerModel(Wall)
  expect(['polyline', 'wall', 'curvedWall'].map((name) => classes.isCustomClass(name))).toEqual([false, true, true])
  // The search climbs from CurvedWall over Wall to Polyline, the first one registered as built in.
  expect(classes.getBaseCustomClass('curvedWall')).toBe(Polyline)
  expect(createObjectClassManager().getBaseCustomClass('wall')).toBeUndefined()
  // One list holds all three, and it is read once.
  expect([...classes.drawingNameMap]).toEqual([['polyline', 'polylines']])
  expect(classes.blockNameMap.get('curvedWall')).toBe('polylines')
})
