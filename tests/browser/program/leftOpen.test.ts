/*
 * Switches one editor between two drawings and compares the lists of open things, such as event
 * listeners, after each arrival at the same drawing.
 */
import { expect, test } from 'vitest'
import { countOpenThings, openThings } from '#testing/openThings.ts'
import { startProgram } from '../helper.ts'
import { plan } from '../plan.ts'

test('an editor that gives way to the next one leaves nothing open', async () => {
  const program = await startProgram()
  const { server } = program
  const drawings = [await server.newDrawing(plan), await server.newDrawing(plan)]
  const user = await program.open(drawings[0].id, { prepare: countOpenThings })
  const load = async ({ id }: { id: string }) => {
    await user.page.evaluate((drawing) => window.VelmoraApp?.loadDrawing(drawing), id)
    await user.rendered()
    return openThings(user.page)
  }
  // Measured after one switch, so that what is opened once and stays doesn't count as left over.
  const before = await load(drawings[1])
  // Guards against a count that sees nothing, as two empty lists would be equal too.
  expect(before).toContainEqual(expect.stringMatching(/^listener of keydown/))
  await load(drawings[0])
  expect(await load(drawings[1])).toEqual(before)
  await program.close()
})
