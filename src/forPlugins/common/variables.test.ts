/*
 * Checks the variables and their stores, and with them the clean-up functions, interceptors and
 * pair cache from the common folder.
 */
import { expect, test, vi } from 'vitest'
import { Disposers, Interceptor } from '../../common/disposers.ts'
import { Variable, VariableStore, VariableStoreListDefiner } from './variables.ts'
import { WeakmapCache } from '../../common/weakmapCache.ts'

test('a variable is read only once it is defined', () => {
  const variable = new Variable<number | undefined>()
  expect(() => variable.get()).toThrow('Variable <unnamed> is not set yet')
  expect(() => variable.setName('width').get()).toThrow('Variable width is not set yet')
  // Being set is what counts, not the value: `undefined` is a definition too.
  expect(variable.set(undefined).has()).toBe(true)
  expect(variable.get()).toBeUndefined()
  let count = 0
  variable.setGetter(() => ++count)
  expect([variable.get(), variable.get()]).toEqual([1, 2])
})

test('a piped definition owns its value', () => {
  const write = vi.fn()
  const store = new VariableStore({ a: { value: 1 }, b: undefined })
  store.define('piped', { pipe: true, get: () => 5, set: write }).define('fixed', { pipe: true, get: () => 6 })
  // The piped definition is handed the record but keeps answering 5, whereas `a` is simply
  // replaced.
  store.set('piped', 7).set('a', 2)
  expect(write).toHaveBeenCalledWith({ value: 7 })
  expect([store.get('piped'), store.get('a'), store.has('b')]).toEqual([5, 2, false])
  expect(() => store.set('fixed', 1)).toThrow('setter of "fixed" is not defined, it is possibly read-only')
  expect(store.get('fixed')).toBe(6)
  expect(() => store.get('b')).toThrow('key "b" is not injected')
})

test('a name means the store nearest the front, which is also searched first', () => {
  const [first, second, third] = [1, 2, 3].map((value) => new VariableStore({ key: { value } }))
  // Both stores are pushed under one name, and the first stays nearer the front, so the name
  // remains with it.
  const pushed = VariableStoreListDefiner.create().push(first, 'name').push(second, 'name')
  expect(pushed.create().named).toEqual({ name: first })
  const shifted = pushed.unshift(third, 'name').create()
  expect([shifted.named['name'], shifted.get('key'), shifted.list]).toEqual([third, 3, [third, first, second]])
  expect(pushed.create().list).toEqual([first, second])
  // Prepending puts `pushed` before `third`, so the name goes back to `first`.
  expect(shifted.toDefiner().prepend(pushed).create().named).toEqual({ name: first })
  const zero = VariableStoreListDefiner.create()
    .push(new VariableStore({ key: { value: 0 } }))
    .create()
  // `has` gives the stored 0 itself, and false for a key that no store holds.
  expect([zero.has('key'), zero.has('other')]).toEqual([0, false])
  expect(() => zero.get('other')).toThrow('key "other" is not injected in any store')
})

test('a clean-up function runs once', () => {
  const log: string[] = []
  const fn = () => log.push('own')
  const disposers = new Disposers().add(fn).add('a', () => log.push('a'))
  expect(() => disposers.add('a', fn)).toThrow('Disposer a is already defined')
  // The first `dispose` runs the function and forgets it, so the second does nothing. Overriding
  // `a` runs the old function before the new one takes its place; `c` had none, so nothing is
  // logged for it yet.
  disposers
    .dispose(fn)
    .dispose(fn)
    .override('a', () => log.push('b'))
    .override('c', () => log.push('c'))
  expect(log).toEqual(['own', 'a'])
  disposers.clear()
  disposers.clear()
  expect(log).toEqual(['own', 'a', 'b', 'c'])
})

test('an interceptor is taken out alone or with all entries of its function', () => {
  const interceptor = new Interceptor()
  const fn = () => {}
  const removeFirst = interceptor.add(fn)
  interceptor.add(fn, true)
  interceptor.add(() => {})
  removeFirst()
  // A repeated call must not take out the second entry of `fn`: of three entries two remain, and
  // `remove` then leaves one.
  removeFirst()
  expect(interceptor.count()).toBe(2)
  interceptor.remove(fn)
  expect(interceptor.count()).toBe(1)
})

test('a pair is computed once, unless there is no result', () => {
  const cache = new WeakmapCache()
  const [a, b] = [{}, {}]
  // `null` counts as a result and is kept, while `undefined` is computed again.
  const compute = vi.fn<() => unknown>(() => null)
  cache.get(a, b, compute)
  expect(cache.get(a, b, compute)).toBeNull()
  expect(compute).toHaveBeenCalledTimes(1)
  const nothing = vi.fn(() => undefined)
  // The order of the pair matters, as the result kept for a and b isn't used for b and a.
  cache.get(b, a, nothing)
  cache.get(b, a, nothing)
  expect(nothing).toHaveBeenCalledTimes(2)
})
