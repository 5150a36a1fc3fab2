/*
 * Runs three small features through `placeFeatures` and `createRegistries` and checks which
 * entries survive a clash, what is reported and what is filled in.
 */
import { expect, test } from 'vitest'
import { createRegistries, placeFeatures } from './feature.ts'

class Cmd {}
const texts = (text: string) => ({ en: text, cn: text, tw: text, ru: text })

test('of two features that take one name the first stays, and both are named', () => {
  // The paths are sorted first, so commands/write takes its names before plugins/arch/walls
  // although it stands second here.
  const modules = {
    '../../plugins/arch/walls/feature.ts': {
      default: {
        commands: [{ name: 'wall', keys: ['W'], cmd: Cmd }],
        messages: { 'cmd.wall': texts('Wall') },
      },
    },
    '../../commands/write/feature.ts': {
      default: {
        commands: [{ name: 'write', keys: ['w'], cmd: Cmd }],
        messages: { 'cmd.wall': texts('Partition') },
        tools: [{ place: 'home.text' as const, item: { action: { cmd: 'write' } } }],
      },
    },
    '../../plugins/shared/pipes/feature.ts': { default: { commands: [{ name: 'wall', cmd: Cmd }] } },
  }
  const clashes: string[] = []
  const { commands, messages, tools } = createRegistries(placeFeatures(modules), (clash) => clashes.push(clash))
  // Messages are gathered before commands, so their clash comes first. Short names are compared in
  // capitals, which makes "w" and "W" meet.
  expect(clashes).toEqual([
    'The message "cmd.wall" is added by commands/write and by plugins/arch/walls',
    'The short name "W" is added by commands/write and by plugins/arch/walls',
    'The command "wall" is added by plugins/arch/walls and by plugins/shared/pipes',
  ])
  expect(messages['cmd.wall'].en).toBe('Partition')
  // The folder decides the discipline; the second "wall" is dropped.
  expect([...commands].map(({ name, discipline }) => [name, discipline])).toEqual([
    ['write', 'general'],
    ['wall', 'arch'],
  ])
  expect(tools[0].item).toMatchObject({ type: 'BUTTON', key: 'Write', icon: 'write', intlId: 'cmd.write' })
})
