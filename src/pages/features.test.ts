/*
 * Loads the feature files outside viewer3d, registers them together and expects no reported clash;
 * the check that files were found keeps an empty glob from passing.
 */
import { expect, test } from 'vitest'
import { createRegistries, type Feature, placeFeatures } from '#common/feature.ts'

// The viewer of models has tools of its own.
test('no two features of the program take the same name', () => {
  const modules = import.meta.glob<{ default: Feature }>(['../**/feature.ts', '!../viewer3d/**'], { eager: true })
  expect(Object.keys(modules)).not.toEqual([])
  const clashes: string[] = []
  createRegistries(placeFeatures(modules), (clash) => clashes.push(clash))
  expect(clashes).toEqual([])
})
