/*
 * Runs the store against a real file in a temporary folder: overlapping writes, reopening with the
 * same key and with another, then a plain file opened without a key.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { defaultSettings, SettingsStore } from './settingsStore.ts'

test('settings outlive the program, unreadable ones give way to the defaults', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'velmora-settings-'))
  try {
    const file = join(folder, 'settings')
    const store = await SettingsStore.open(file, 'key')
    void store.set({ host: 'first.example' })
    await store.set({ host: 'cad.example', isOnline: false })
    expect(readFileSync(file, 'utf8')).not.toContain('cad.example')
    expect((await SettingsStore.open(file, 'key')).values).toEqual({
      ...defaultSettings,
      host: 'cad.example',
      isOnline: false,
    })
    // Opening with the wrong key also deletes the file, so this has to follow the check above.
    expect((await SettingsStore.open(file, 'another key')).values).toEqual(defaultSettings)

    // `host` is dropped for its type and `other` because the defaults lack it.
    writeFileSync(file, '{"host":7,"language":"ru","other":1}')
    expect((await SettingsStore.open(file)).values).toEqual({ ...defaultSettings, language: 'ru' })
  } finally {
    rmSync(folder, { recursive: true })
  }
})
