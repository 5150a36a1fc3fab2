/*
 * Takes one screenshot for each entry of SHOTS and prints the errors of its window; it asserts
 * nothing. An entry gives size, language, theme and extras, and may have a script of its own in
 * the JSON file, which runs before the picture is taken.
 */
import { test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { startProgram } from './helper.ts'

import { readFileSync } from 'node:fs'
const runs = JSON.parse(readFileSync('/tmp/bars/runs.json', 'utf8'))
const dir = '/tmp/bars/shots'
test('look', async () => {
  const program = await startProgram()
  const list = process.env.SHOTS?.split(' ') ?? ['1440x900-en-light']
  const [{ id: drawing }] = (await program.server.ask(drawingEndpoints.drawings)).body
  for (const shot of list) {
    // "1440x900-en-light" gives 1440 by 900, English and the light theme, with no extras.
    const [size, lang, theme, more = ''] = shot.split('-')
    const [width, height] = size.split('x').map(Number)
    const window = await program.open(drawing, {
      width, height, hasTouch: more.includes('touch'),
      query: more.includes('read') ? '&type=read' : '',
      prepare: async (c) => {
        // Runs before the page's own scripts, so the program finds language and theme at its
        // start.
        await c.addInitScript(([l, t]) => {
          localStorage.setItem('language', JSON.stringify({ name: l }))
          localStorage.setItem('currentTheme', t)
        }, [lang, theme])
      },
    })
    const run = runs[shot]
    window.page.setDefaultTimeout(8000)
    // The script is the body of an async function that gets the window and its page. If it fails,
    // the message is printed and the picture is still taken.
    if (run) await new Function('window', 'page', `return (async()=>{${run}})()`)(window, window.page).catch((e: Error) => console.log(shot, e.message.slice(0, 600)))
    await window.page.waitForTimeout(300)
    await window.screenshot(`${dir}/${shot}.png`)
    console.log(shot, window.errors)
    await window.page.context().close()
  }
  await program.close()
}, 400_000)
