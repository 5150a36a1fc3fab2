/*
 * Checks how the user record, the session token and the feature switches behave over storages held
 * in memory. Two DbUser objects over one storage stand for two pages: each keeps its own snapshot
 * of the record and sees what the other wrote after a refresh. The session storage is a separate
 * one, so a token can be told apart from the record.
 */
import { expect, test, vi } from 'vitest'
import { FeatureToggle, getStorageKey } from './program/featureToggle.ts'
import { memoryTextStorage } from './page/storage.ts'
import { DbUser, USER_LOCAL_STORAGE_KEY } from './user.ts'

function freshUser() {
  const storage = memoryTextStorage()
  const stored = () => storage.getItem(USER_LOCAL_STORAGE_KEY)
  return { storage, stored, user: new DbUser(storage, memoryTextStorage()) }
}

test('the user record outlives the page', () => {
  const { storage, stored, user } = freshUser()
  // With no field to write, writeData returns early, so no empty record appears in the storage.
  user.writeData({})
  expect(stored()).toBeNull()
  expect(user.toJSON()).toEqual({})
  user.writeData({ id: 'u1', account: 'anna', displayName: 'Anna', organizationId: 'o1', features: ['f'] })
  const next = new DbUser(storage, memoryTextStorage())
  expect([next.id, next.account, next.displayName, next.organizationId, next.identify]).toEqual([
    'u1',
    'anna',
    'Anna',
    'o1',
    'none',
  ])
  expect(next.toJSON()).toMatchObject({ username: 'anna', organizationFeatures: [], displayName: 'Anna' })
  // A key given as undefined is dropped from the record, while keys not given keep their values.
  // The first object holds its old snapshot until it refreshes.
  next.writeData({ organizationId: undefined })
  expect(JSON.parse(stored()!)).toEqual({ id: 'u1', account: 'anna', displayName: 'Anna', features: ['f'] })
  expect(user.organizationId).toBe('o1')
  user.refresh()
  expect(user.organization).toBeUndefined()
  storage.setItem(USER_LOCAL_STORAGE_KEY, '{broken')
  user.refresh()
  expect([user.id, user.features]).toEqual(['', []])
})

test('neither token nor password gets into a record', () => {
  const { stored, user } = freshUser()
  const changed = vi.fn()
  user.events.authorizationChanged.addEventListener(changed)
  user.writeData({ id: 'u1', account: 'anna', token: 'secret', password: 'secret' } as object)
  expect(user.isLogin()).toBe(false)
  user.setToken('secret')
  expect([user.token, user.isLogin()]).toEqual(['secret', true])
  // One event comes from writeData and one from setToken.
  expect(changed).toHaveBeenCalledTimes(2)
  expect(stored() + JSON.stringify(user)).not.toContain('secret')
  user.removeData()
  expect([user.token, user.id, stored(), user.isLogin()]).toEqual(['', '', null, false])
})

test('values from the page address hold for this page, until somebody signs in', () => {
  const { stored, user } = freshUser()
  user.setId('u2')
  user.setAccount('ben')
  expect([user.id, user.account, stored()]).toEqual(['u2', 'ben', null])
  // Writing with reload drops the temporary id and account, which until then hide the stored ones.
  user.writeData({ id: 'u1', account: 'anna' })
  expect([user.id, user.account]).toEqual(['u1', 'anna'])
})

test('a feature is on by a switch on this machine, or by the lists of user and organisation', () => {
  const storage = memoryTextStorage()
  const lists = { features: [getStorageKey('macro')], organizationFeatures: [getStorageKey('symbol')] }
  const toggle = new FeatureToggle(storage, lists)
  toggle.open('initLoad')
  toggle.open('unknown')
  expect(storage.getItem(getStorageKey('unknown'))).toBeNull()
  const on = (mode?: number) => ['initLoad', 'macro', 'symbol', 'ArchCheck'].filter((key) => toggle.isOpened(key, mode))
  // The mode adds up sources: 1 is the switch, 2 the user's list, 4 the organisation's, so 6 asks
  // both lists. Without a mode all three count.
  expect([on(), on(1), on(2), on(4), on(6)]).toEqual([
    ['initLoad', 'macro', 'symbol'],
    ['initLoad'],
    ['macro'],
    ['symbol'],
    ['macro', 'symbol'],
  ])
  storage.setItem(getStorageKey('ArchCheck'), 'True')
  toggle.clear()
  expect(on()).toEqual(['macro', 'symbol'])
})
