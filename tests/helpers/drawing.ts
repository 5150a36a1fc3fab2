/*
 * Creates a drawing without a page, after registering the classes that the features bring.
 */
import { createObjectClassManager } from '#common/program/classManager.ts'
import type { Feature } from '#common/feature.ts'
import { DbDrawing, type DrawingAttrs } from '#database/core/drawing/drawing.ts'

/** A drawing in memory that knows the classes of the given features. */
export function testDrawing(features: Feature[], attrs: DrawingAttrs = {}): DbDrawing {
  const classes = createObjectClassManager()
  // Ordinary classes of all features go in before the first custom one.
  for (const f of features) for (const cls of f.classes ?? []) classes.registerModel(cls)
  for (const f of features) for (const cls of f.customClasses ?? []) classes.registerModel(cls, false)
  // A given id replaces the default one, because `attrs` is spread behind it.
  return new DbDrawing({ id: '3:d', ...attrs }, null, { classes })
}
