/*
 * Hands in a version for approval through the dialogs of the editor and then opens the panel that
 * lists approvals. The drawing and the projects come from the program's own server, while the
 * requests about approvals, issues and the project list are answered by routes on the browser
 * context. What the editor sends is collected in an array and compared with the form that was
 * chosen.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { projectEndpoints } from '#common/protocol/projects.ts'
import { type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

/** Our server runs no approvals, so one that does answers in its place. */
test('a version is handed in where a server runs approvals, and the list shows what became of others', async () => {
  const { id } = await program.server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 100, y2: 60 }])
  const { account } = program.server.user
  const { body: projects } = await program.server.ask(projectEndpoints.ownProjects, { path: { account } })
  const started: unknown[] = []
  const anna = await program.open(id, {
    now: true,
    // Most answers share one shape, with the content under `result`; the issues come without it.
    async prepare(context) {
      const answer = (path: string, result: unknown) =>
        context.route(`**/api/project-management/v1/${path}`, (route) => route.fulfill({ json: { result } }))
      const form = { isStop: false, processDefId: 'check', formName: 'Site check', formId: 'f1' }
      await answer('approval/models', [form, { ...form, isStop: true, formName: 'Old', formId: 'f2' }])
      const approval = {
        taskId: 't',
        drawings: { [id]: 'Plan' },
        starterUser: { name: 'Ben' },
        startTime: Date.UTC(2026, 3, 1, 12),
        result: 'approved',
      }
      // The star lets a query string follow the path.
      await answer('approval/mine*', [approval])
      await answer('approval/todo-count', 2)
      // Keeps the body of each request that hands in a drawing, and says yes so that the dialog
      // can finish.
      await context.route('**/api/project-management/v1/approval/drawing/**', (route) => {
        started.push(route.request().postDataJSON())
        return route.fulfill({ json: { result: true } })
      })
      await context.route('**/api/task/issue/**', (route) =>
        route.fulfill({ json: { issues: [{ type: 'issue', summary: 'Walls', keyPair: 'w' }] } }),
      )
      await answer('collaborate/projects/all', projects.result.items)
    },
  })
  await anna.rendered()
  await anna.page.getByRole('button', { name: 'Drawing', exact: true }).click()
  await anna.page.getByText('Save a version').click()
  await anna.page.getByLabel('Hand in for approval as well').click()
  await anna.page.getByRole('button', { name: 'OK' }).click()
  await anna.page.getByLabel('Form').click()
  await anna.page.getByText('Site check').click()
  await anna.page.getByRole('button', { name: 'OK' }).click()
  // Form and process are those of the chosen entry. The issue `Walls` was on offer but not picked,
  // so the list of issues is empty.
  await expect
    .poll(() => started)
    .toEqual([{ name: '1', description: '', formId: 'f1', processDefId: 'check', issues: [] }])

  // The panel is opened by its name, and `Approved` stems from the result of the routed approval.
  await anna.page.evaluate(() => window.VelmoraApp?.dialogs.showPanel('APPROVAL_PANEL', {}))
  await anna.page.getByText('Approved').first().waitFor()
  expect(anna.errors).toEqual([])
})
