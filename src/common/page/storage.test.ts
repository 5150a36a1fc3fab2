/*
 * Runs the same steps against a storage that is full and one that can't even be opened, expecting
 * settings to behave alike.
 */
import { expect, test } from 'vitest'
import { memoryTextStorage, patientTexts, readLocal, writeLocal } from './storage.ts'

test('settings work where the browser has no room for them or forbids its storage', () => {
  const full = memoryTextStorage()
  full.setItem('known', '"old"')
  full.setItem = () => {
    throw new DOMException('Full', 'QuotaExceededError')
  }
  const forbidden = () => {
    throw new DOMException('No', 'SecurityError')
  }
  for (const open of [() => full, forbidden]) {
    const texts = patientTexts(open)
    writeLocal('known', 'new', texts)
    // The full storage still holds "old", so the value kept in memory has to come first.
    expect(readLocal('known', 'none', texts)).toBe('new')
    texts.removeItem('known')
    expect(readLocal('known', 'none', texts)).toBe('none')
  }
})
