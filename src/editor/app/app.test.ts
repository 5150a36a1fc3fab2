/*
 * Pins down the registries of the page and its address helpers, each through the calls that the
 * page itself would make. A test builds its registry anew, feeds it plain records or editor
 * doubles, and then reads back either the list that the registry holds or the calls that the
 * doubles recorded. Where the outcome on an editor matters more than the calls, the spies give way
 * to a real ExternalUIs. The order of results is checked along with their content, so a change in
 * the order of registration or removal shows up here.
 */
import { describe, expect, test, vi } from 'vitest'
import { ExternalUIs } from '../editor/externalUI.ts'
import type { ExternalUIEntry } from '../ports.ts'
import { AddressQueries, withoutSecrets } from './address.ts'
import { LeftBarMenus } from './menus.ts'
import { Plugins } from './plugins.ts'
import { type RegisteringEditor, Registrations } from './registrations.ts'
import { getStaticResource } from './staticResource.ts'

// With five groups present, index 2 is expected to leave the list as it was, while 0 and 9 add the
// new group at the front and at the end. Without an index a new key goes first.
describe('groups of the left bar', () => {
  const five = ['a', 'b', 'c', 'd', 'e']
  test.each([
    { of: 'a new group comes first', groups: ['a', 'b'], data: { key: 'new' }, expected: ['new', 'a', 'b'] },
    { of: 'a known group stays', groups: ['a', 'b'], data: { key: 'a', intlId: 'x' }, expected: ['a', 'b'] },
    {
      of: 'a known group is replaced where it stands',
      groups: ['a', 'b'],
      data: { key: 'a', intlId: 'x' },
      overwrite: true,
      expected: ['a/x', 'b'],
    },
    { of: 'a taken place', groups: five, data: { key: 'new' }, index: 2, expected: five },
    { of: 'the first place', groups: five, data: { key: 'new' }, index: 0, expected: ['new', ...five] },
    { of: 'a place beyond the end', groups: five, data: { key: 'new' }, index: 9, expected: [...five, 'new'] },
  ])('$of', ({ groups, data, index, overwrite, expected }) => {
    const menus = new LeftBarMenus()
    // The groups are put in directly, so that the one call of register below is all that a row
    // measures.
    menus.leftBarConfigGroup.push(...groups.map((key) => ({ key })))
    menus.register({ data, index, overwrite })
    // A group with a message reads as `key/intlId`. That tells a replaced record, 'a/x', from one
    // that was kept, 'a'.
    expect(menus.leftBarConfigGroup.map(({ key, intlId }) => (intlId ? `${key}/${intlId}` : key))).toEqual(expected)
  })

  test('a record with key and message can name two groups', () => {
    const menus = new LeftBarMenus()
    menus.leftBarConfigGroup.push({ key: 'a' }, { key: 'b' }, { intlId: 'x' })
    // No single group has both values: 'a' goes by its key and the keyless one by its message, so
    // only 'b' is left.
    menus.unregister({ data: { key: 'a', intlId: 'x' } })
    expect(menus.leftBarConfigGroup).toEqual([{ key: 'b' }])
  })
})

/**
 * The method names must be those that Registrations calls, the spelling of
 * `unregisterCmdEternalUI` included.
 */
function editorDouble(id: string) {
  return {
    id,
    hotKeySetting: { register: vi.fn() },
    registerCmdExternalUI: vi.fn(),
    unregisterCmdEternalUI: vi.fn(),
  }
}

describe('registrations of the page', () => {
  const first = editorDouble('1')
  const editors: RegisteringEditor[] = [first]
  const host = { editors, editor: first, intl: { formatMessage: () => 'WALL' }, triggerCmd: vi.fn() }

  test('an exclusive panel takes the place of all others of its command', () => {
    const registrations = new Registrations(host)
    // Without a key the panel is filed under its command, which is why the first removal below
    // reads 'wall', 'wall'.
    registrations.registerCmdExternalUI({ cmd: 'wall', externalUI: {} })
    registrations.registerCmdExternalUI({ cmd: 'wall', key: 'b', externalUI: {} })
    registrations.registerCmdExternalUI({ cmd: 'door', externalUI: {} })
    registrations.registerCmdExternalUI({ cmd: 'wall', key: 'c', externalUI: {} }, true)
    // 'door' belongs to another command and survives; 'c' was added last and so stands after it.
    expect([...registrations._cmdExternalUIProxy.keys()]).toEqual(['door', 'c'])
    expect(first.unregisterCmdEternalUI.mock.calls).toEqual([
      ['wall', 'wall'],
      ['wall', 'b'],
    ])
  })
})

test('a panel that replaces another one leaves nothing of it on the editors', () => {
  const uis = new ExternalUIs()
  const editor = {
    ...editorDouble('1'),
    // Real registration replaces the spies, so that the test sees what is left on the editor and
    // not merely which calls were made.
    registerCmdExternalUI: (props: ExternalUIEntry) => uis.register(props),
    unregisterCmdEternalUI: (cmd: string, key?: string) => uis.unregister(cmd, key),
  }
  const host = { editors: [editor], editor, intl: { formatMessage: () => '' }, triggerCmd: vi.fn() }
  const registrations = new Registrations(host)
  // Two empty objects are equal to toEqual, so the panels are told apart by identity. A leftover
  // first panel would give [false, true] below.
  const [first, second] = [{}, {}]
  registrations.registerCmdExternalUI({ cmd: 'wall', externalUI: first })
  registrations.registerCmdExternalUI({ cmd: 'wall', externalUI: second })
  expect(uis.list('wall').map(({ externalUI }) => externalUI === second)).toEqual([true])
  registrations.unregisterCmdExternalUI('wall')
  expect(uis.list('wall')).toEqual([])
})

test('a plug-in is mounted once, after it was initialised, and adds its commands to a copy', () => {
  const plugins = new Plugins({})
  // Pushes into the array that it is handed, which would spoil the caller's data if mount passed
  // that on without copying. `void` drops the number that push returns.
  const mountPlugin = vi.fn((_editor, _first, data) => void data.config.allowedCommands.push('duct'))
  plugins.add('hvac', { mountPlugin, getRegisterPluginCmdKeys: () => ['duct'] })
  const editor = { setAllRegisterPluginCmdKeys: vi.fn() }
  const data = { config: { allowedCommands: ['line'] }, viewMode: 'edit' }
  // Before init the plug-in isn't mounted, so its command is missing and this call doesn't count
  // among those of mountPlugin.
  expect(plugins.mount(editor, data).config.allowedCommands).toEqual(['line'])
  plugins.init()
  expect(plugins.mount(editor, data).config.allowedCommands).toEqual(['line', 'duct'])
  expect(data.config.allowedCommands).toEqual(['line'])
  // A third mount on the same editor; mountPlugin must still have run just once.
  plugins.mount(editor, data)
  expect(mountPlugin).toHaveBeenCalledTimes(1)
  expect(editor.setAllRegisterPluginCmdKeys).toHaveBeenCalledWith('hvac', ['duct'])
})

test('the parameters of an address run in order, each once, and secrets leave it', () => {
  const queries = new AddressQueries()
  const heard: string[] = []
  for (const key of ['token', 'handle', 'absent'])
    queries.register({ key, handle: ({ values }) => heard.push(`${key}: ${values.join(' ')}`) })
  // The address names `handle` before `token`, the reverse of their registration, so the expected
  // order can only come from the latter. The comma and the repeated name together yield three
  // values.
  const search = '?handle=4:a:1,4:a:2&handle=4:a:3&token=secret'
  queries.run(search)
  // The first run emptied the list of handlers, so this one must add nothing.
  queries.run(search)
  expect(heard).toEqual(['token: secret', 'handle: 4:a:1 4:a:2 4:a:3'])
  expect(withoutSecrets(`http://x/editor.html${search}&password=p`)).not.toMatch(/secret|token|password/)
})

test.each([
  { resource: '', inline: true, expected: '' },
  { resource: `24:${'a'.repeat(32)}:7`, inline: false, expected: `/uie/api/v1.0/file/24:${'a'.repeat(32)}:7?` },
  { resource: 'a&b/c.png', inline: false, expected: 'downloadByPath?path=a%26b%2Fc.png&' },
  { resource: 'c.png', inline: true, expected: 'path=c.png&inline=true&Authorization=Basic-a_b%26c' },
])('the address of "$resource"', ({ resource, inline, expected }) => {
  // Only the end is compared, which leaves the server part of the address open. In the last row 'a
  // b&c' must arrive as 'a_b%26c'.
  expect(getStaticResource(resource, inline, 'http://x/', 'a b&c').endsWith(expected)).toBe(true)
})
