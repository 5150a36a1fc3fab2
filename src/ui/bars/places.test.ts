/*
 * Builds the registries from all the feature files and checks that each command not marked
 * internal stands in some bar, and that each button has a known icon and text.
 */
import { expect, test } from 'vitest'
import type { BarItem } from '#common/program/bars.ts'
import { createRegistries, type Feature, placeFeatures } from '#common/feature.ts'

const flat = (item: BarItem): BarItem[] => [item, ...(item.children ?? []).flatMap(flat)]

test('whoever knows no command name finds every command in a bar, with an icon and a name', () => {
  // The pattern picks up a new feature.ts by itself; eager loading makes the modules available at
  // once.
  const features = import.meta.glob<{ default: Feature }>('../../{commands,database,editor,ui,plugins}/**/feature.ts', {
    eager: true,
  })
  const { commands, tools, icons, messages } = createRegistries(placeFeatures(features))
  const items = tools.flatMap(({ item }) => flat(item))
  const nameOf = ({ action }: BarItem) => (typeof action === 'object' ? action.cmd : action)
  const placed = new Set(items.map(nameOf))
  // Comparing names with an empty list makes a failure print the commands that are missing.
  expect([...commands].filter((c) => !c.internal && !placed.has(c.name)).map(({ name }) => name)).toEqual([])
  const buttons = items.filter(({ type }) => type === 'BUTTON')
  expect(buttons.filter(({ icon = '' }) => !icons.has(icon)).map(nameOf)).toEqual([])
  expect(buttons.filter(({ intlId = '' }) => !messages[intlId]).map(nameOf)).toEqual([])
})
