/*
 * These tests run the real visitor code against an app object made of spies and against storages
 * kept in memory. One group checks the sign-in address built from the page's own address; the
 * others send a command through VisitorManager. Where a dialog is due, the test takes the
 * callbacks out of the recorded showDialog call and calls them itself, in place of a user. A new
 * setup is opened for each manager, so no visitor data passes from one case to the next.
 */
import { expect, test, vi } from 'vitest'
import { memoryTextStorage } from '#common/page/storage.ts'
import { DbUser } from '#common/user.ts'
import { NAME_TAKEN, REGISTER } from './keys.ts'
import { visitorLoginAddress } from './visitorLogin.ts'
import { visitorOf, VisitorManager } from './visitorManager.ts'

const shared = { pathname: '/editor.html', search: '?key=editor&drawing=3%3Aab&link=L&type=read' }

test('a visitor is led to the sign-in page with his link, and back to the drawing', () => {
  // The address is relative, so URL needs some base to parse it; the host plays no part in the
  // result. Reading searchParams also undoes the escaping, so 3%3Aab comes back as 3:ab.
  const asked = (address?: string) => Object.fromEntries(new URL(address ?? '', 'http://a').searchParams)
  // The ampersand in the password would split it into two parameters if it were not escaped.
  const address = visitorLoginAddress(shared, 'a&b')
  expect(address).toMatch(/^\/login\?/)
  // The way back after success keeps key and drawing but loses link and type, while the way back
  // after failure is the whole shared address.
  const whole = {
    RedirectUrl: '/editor.html?key=editor&drawing=3%3Aab',
    FailedRedirectUrl: shared.pathname + shared.search,
    drawingId: '3:ab',
    link: 'L',
    password: 'a&b',
  }
  expect(asked(address)).toEqual(whole)
  expect(asked(visitorLoginAddress(shared, 'a&b', true))).toEqual({ ...whole, link: '', password: '' })
  expect(visitorLoginAddress({ pathname: '/editor.html', search: '?key=editor' }, 'p')).toBeUndefined()
})

function open({ type = 'anonymous', visitors = true }: { type?: 'anonymous' | 'normal'; visitors?: boolean } = {}) {
  const storage = memoryTextStorage()
  const user = new DbUser(memoryTextStorage(), memoryTextStorage())
  user.setToken('t')
  user.writeData({ id: 'v', type })
  const app = {
    appSetting: { visitors },
    getUrlDrawingId: () => 'd',
    apiService: { checkVisitorDuplication: vi.fn(async (): Promise<object> => ({ conflict: false })) },
    dialogs: { showDialog: vi.fn() },
    triggerCmd: vi.fn(),
  }
  const manager = new VisitorManager(app as unknown as ConstructorParameters<typeof VisitorManager>[0], user, storage)
  // Reads the latest dialog at the moment of the call, so callbacks of an earlier dialog must be
  // taken out before another one opens.
  const shown = () => app.dialogs.showDialog.mock.lastCall as [string, any]
  return { app, user, storage, manager, shown }
}

test('drawing by hand waits for the name of a visitor, and then begins by itself', async () => {
  const { app, user, storage, manager, shown } = open()
  expect(manager.customIsAllowedCmd('createComment')).toBe(true)
  expect(manager.customIsAllowedCmd('HandDrawCmd', { subType: 'leadDimension' })).toBe(false)
  const [key, { onCreated }] = shown()
  expect(key).toBe(REGISTER)

  // Only the next check fails; the one after it falls back to the answer without a conflict.
  app.apiService.checkVisitorDuplication.mockRejectedValueOnce(new Error('no connection'))
  await expect(manager.submitVisitorData('Eva', 'Office', onCreated)).rejects.toThrow()
  expect(manager.checkHasData()).toBe(false)

  await manager.submitVisitorData('Eva', 'Office', onCreated)
  // Comparing the whole list of calls also proves that the failed attempt started nothing.
  expect(app.triggerCmd.mock.calls).toEqual([[{ cmd: 'HandDrawCmd', attrs: { subType: 'leadDimension' } }]])
  expect(manager.customIsAllowedCmd('HandDrawCmd')).toBe(true)
  expect(user.displayName).toBe('Eva')
  expect(visitorOf('d', user, storage)).toMatchObject({ drawingId: 'd', userName: 'Eva', orgName: 'Office' })
  expect(visitorOf('another', user, storage)).toBeUndefined()
})

test('of two visitors with one name the second one says whether he is the first', async () => {
  const { app, manager, shown } = open()
  const done = vi.fn()
  app.apiService.checkVisitorDuplication.mockResolvedValue({ conflict: true, usable: 'Eva2', browserId: 'b1' })
  await manager.submitVisitorData('Eva', 'Office', done)
  const [key, { onCurrent, onSuffix }] = shown()
  // On a conflict nothing is stored and the callback waits until the visitor has answered.
  expect([key, done.mock.calls.length, manager.checkHasData()]).toEqual([NAME_TAKEN, 0, false])
  onSuffix()
  expect(shown()).toMatchObject([REGISTER, { userName: 'Eva2', orgName: 'Office' }])
  // Both answers come from the same dialog, so this one still works after the other has opened the
  // registration again.
  onCurrent()
  expect(manager.data).toEqual({ drawingId: 'd', browserId: 'b1', userName: 'Eva2', orgName: '' })
  expect(done).toHaveBeenCalledOnce()
})

test('nobody else is asked for a name', () => {
  // Each case changes one condition alone: visitors switched off, or a user who is not anonymous.
  for (const one of [{ visitors: false }, { type: 'normal' as const }])
    expect(open(one).manager.customIsAllowedCmd('HandDrawCmd')).toBe(true)
})
