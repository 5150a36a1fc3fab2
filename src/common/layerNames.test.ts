/*
 * Checks that the words in names of the program's own layers are translated one by one, and that
 * other names come back unchanged.
 */
import { expect, test } from 'vitest'
import { shownLayerName } from './layerNames.ts'
import { registerFeatureMessages } from './program/messages.ts'

test.each([
  ['VWT-给水-管线', 'VWT-Cold water-管线'],
  ['结构-主梁', 'Structure-Main beams'],
  ['WIRE-照明', 'WIRE-Lighting'],
  ['VCH_WALL', 'VCH_WALL'],
  // Somebody's own.
  ['主梁', '主梁'],
  ['我的-主梁', '我的-主梁'],
])('the layer %s is shown as %s', (stored, shown) => {
  // All four languages get the same word, so the expected names fit each of them.
  const word = (en: string) => ({ en, cn: en, tw: en, ru: en })
  registerFeatureMessages({
    'wsd.word.给水': word('Cold water'),
    'name.结构': word('Structure'),
    'name.主梁': word('Main beams'),
    'name.照明': word('Lighting'),
  })
  expect(shownLayerName(stored)).toBe(shown)
})
