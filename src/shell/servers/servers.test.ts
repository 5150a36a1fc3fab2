/*
 * Checks without a network how servers are probed, read from typed text, chosen and labelled. The
 * probes get a function in place of testURL that answers by the start of the address, so each row
 * states exactly which servers are reached.
 */
import { expect, test } from 'vitest'
import { defaultSettings } from '../settings/settingsStore.ts'
import { classifyUrl } from './classifyUrl.ts'
import { chosenHost, readHost, serverAddress } from './hosts.ts'
import { probeServers } from './probe.ts'

const sites = {
  publicSite: 'https://public.example',
  officialHost: 'cad.maker.example',
  developmentHost: 'dev.maker.example',
  sourceHost: 'source.maker.example',
}

// The official server alone proves the network but not itself: without the public site,
// officialHost is left out.
test.each([
  { of: 'public, official, development', reached: 'public cad dev', officialHost: undefined, isOnline: true },
  { of: 'all', reached: 'public cad dev source', officialHost: 'cad.maker.example', isOnline: true },
  { of: 'development and source', reached: 'dev source', officialHost: 'dev.maker.example', isOnline: true },
  { of: 'official alone', reached: 'cad', officialHost: undefined, isOnline: true },
  { of: 'nothing', reached: '', officialHost: undefined, isOnline: false },
])('probes that reach $of', async ({ reached, officialHost, isOnline }) => {
  const names = reached.split(' ').filter(Boolean)
  const found = await probeServers(sites, async (url) => names.some((name) => url.startsWith(`https://${name}.`)))
  expect(found).toEqual({ isOnline, ...(officialHost && { officialHost }) })
})

// Parsing lowers the case and drops the path. Port 80 stays because readHost parses the text as
// https, whose usual port is 443, even though the address then becomes http.
test.each([
  ['cad.example.com', 'https://cad.example.com'],
  [' HTTPS://Cad.Example.com:8443/login ', 'https://cad.example.com:8443'],
  ['localhost:5180', 'http://localhost:5180'],
  ['127.0.0.1:80', 'http://127.0.0.1:80'],
  // Only looks like this machine.
  ['127.0.0.1.example.com', 'https://127.0.0.1.example.com'],
  ['user@evil.example', undefined],
  ['two words', undefined],
  ['', undefined],
])('a server typed as "%s" is %s', (typed, address) => {
  const host = readHost(typed)
  expect(host && serverAddress(host)).toBe(address)
})

// The first row rests on defaultSettings holding "unknown" as officialHost; otherwise the
// configured host would not win.
test.each([
  [{}, 'configured'],
  [{ host: 'official', officialHost: 'found' }, 'found'],
  [{ host: 'own', officialHost: 'found' }, 'own'],
])('the server of %o', (settings, host) => {
  expect(chosenHost({ ...defaultSettings, ...settings }, 'configured')).toBe(host)
})

// In the second row the editor path fits two rows and the drawing in the query a third, hence 图纸
// twice. The last has its 3:ab under x, and "/drawing" alone is no comparison, so nothing fits.
test.each([
  ['', []],
  ['https://cad.maker.example/2D/editor?drawing=3%3Aab12', ['维莫拉', '外网', '我的项目', '图纸', 'dev', '图纸']],
  ['http://localhost:5180/login', ['开发', '登录']],
  ['https://other.example/drawing?x=3:ab', []],
])('%s is sorted under %o', (url, labels) => {
  expect(classifyUrl(url, { ...sites, domain: 'maker.example' })).toEqual(labels)
})
