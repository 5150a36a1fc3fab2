/*
 * Checks the functions behind the sprinkler panels: the symbols that go with a kind, the record
 * made from the values, the check of symbols chosen earlier, and the link between hazard level and
 * spacings. The values begin with the defaults of the real field lists, so a changed default there
 * can make these tests fail.
 */
import { describe, expect, test } from 'vitest'
import { defaultParams } from '#common/program/paramFields.ts'
import { freeNozzleFields, rectNozzleFields } from './nozzleFields.ts'
import { knownSymbols, nozzleRecord, onChangeWarn, symbolsOfKind } from './nozzleRecord.ts'

/**
 * The order matters: the water mist symbol comes first, so a closed sprinkler can't pass by merely
 * getting the first one.
 */
const symbols = {
  plan: [
    { id: 'mist', description: '水喷雾喷头' },
    { id: 'usual', description: '闭式喷淋头' },
    { id: 'second', description: '开式喷淋头' },
    { id: 'side', description: '喷淋头（侧喷）' },
    { id: 'wall', description: '喷淋头（侧墙）' },
  ],
  system: [
    { id: 'down', description: '下喷喷头系统' },
    { id: 'up', description: '上喷喷头系统' },
  ],
}

describe('what is placed', () => {
  // The kind joins style and connection in one text, and the record has them apart. No system
  // symbol is called after 水喷雾, and the first one, down, is expected.
  test.each([
    ['close上喷', 'close', '上喷', 'usual', 'up'],
    ['close水喷雾', 'close', '水喷雾', 'mist', 'down'],
    ['side下喷', 'side', '下喷', 'side', 'down'],
    ['sideWall下喷', 'sideWall', '下喷', 'wall', 'down'],
  ])('%s', (kind, style, connectMode, symbolId, associateSystemId) => {
    // The symbols are looked up and spread last, as the panel does on a change of kind.
    const params = { ...defaultParams(freeNozzleFields), kind, elevation: 2.8, ...symbolsOfKind(kind, symbols) }
    // The record has two parts, one for the sprinkler itself and one for placing it. The default
    // showsDistance is among the values but not in the record.
    expect(nozzleRecord(params)).toEqual({
      nozzleData: { symbolId, customedProps: { style, connectMode, elevation: 2.8, associateSystemId } },
      jigData: {
        ...{ pipeLineType: '喷淋', isProtectionRadius: false, connectPipe: false, angleByLastLine: false },
        arrangement: 'Free',
      },
    })
  })

  test('a symbol chosen last time stays while the library has it', () => {
    // The two symbols are checked separately: the lost system symbol is replaced while the plan
    // symbol second stays.
    const params = { ...defaultParams(freeNozzleFields), associateSystemId: 'gone' }
    expect(knownSymbols({ ...params, symbolId: 'second' }, symbols)).toEqual({
      symbolId: 'second',
      associateSystemId: 'down',
    })
    // The default kind is a closed sprinkler, so its usual symbol takes the place of the lost one.
    expect(knownSymbols({ ...params, symbolId: 'gone' }, symbols).symbolId).toBe('usual')
    // An empty library gives an empty identifier instead of an error.
    expect(knownSymbols({ ...params, symbolId: 'gone' }, { plan: [], system: [] }).symbolId).toBe('')
  })
})

test('a hazard level brings its spacings, and a spacing of one’s own leaves the level', () => {
  const start = defaultParams(rectNozzleFields)
  expect(start).toMatchObject({ warnLevel: 'MiddleFirst', maxRowSpacing: 3600, maxColSpacing: 3600 })
  // Only the level is passed in; both spacings come from onChangeWarn and go from 3600 to 4400.
  const light = { ...start, ...onChangeWarn({ warnLevel: 'Light' }) }
  expect(light).toMatchObject({ maxRowSpacing: 4400, maxColSpacing: 4400 })
  // Typing one spacing turns the level to Custom and leaves the other spacing at 4400.
  const own = { ...light, ...onChangeWarn({ maxRowSpacing: 3000 }) }
  expect(own).toMatchObject({ warnLevel: 'Custom', maxRowSpacing: 3000, maxColSpacing: 4400 })
  // A change that concerns neither level nor spacings comes back with nothing added.
  expect(onChangeWarn({ rowAngle: 30 })).toEqual({ rowAngle: 30 })
})
