import { isDrawingId } from '#common/ids.ts'
import { localTexts, type TextStorage } from '#common/page/storage.ts'
import type { DbUser } from '#common/user.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'

/** What the parameters of the page address do, in the order in which they have to run. */

export function registerUserQuery(app: VelmoraApp, user: DbUser): void {
  const take = (key: string, use: (value: string) => void) =>
    app.registerQuery({
      key,
      handle: ({ values: [value] }) => {
        if (value) use(value)
      },
    })
  take('token', (token) => user.setToken(token))
  take('uid', (id) => user.setId(id))
  take('uact', (account) => user.setAccount(account))
}

export function registerUserOptions(app: VelmoraApp, storage: TextStorage = localTexts): void {
  app.registerQuery({
    key: 'options',
    handle: ({ values }) => {
      const value = values.join(',')
      if (value) storage.setItem('options', encodeURIComponent(value))
      else storage.removeItem('options')
    },
  })
}

/** Selects the named entities and shows them, once the drawing is on the screen. */
export function registerHandleQuery(app: VelmoraApp): void {
  app.registerQuery({
    key: 'handle',
    handle: ({ values }) => {
      app.events.drawingRenderCompleted.onceEventListener(() => {
        const { editor } = app
        if (!editor) return
        const found = [...new Set(values)].map((id) => editor.drawing.getObject(id))
        const entities = found.filter((object) => object instanceof DbEntity)
        if (!entities.length) return
        editor.drawing.selectSet.addEntities(entities)
        editor.drawingView.zoomExtent(entities)
      })
    },
  })
}

/** Opens the versions beside the drawing that the page shows first. */
export function registerVersionQuery(app: VelmoraApp): void {
  app.registerQuery({
    key: 'show-version',
    handle: () => {
      app.events.drawingRenderCompleted.onceEventListener(() => {
        if (app.editor) app.registries.actions.get('showHistoryVersion')?.(app.editor)
      })
    },
  })
}

export function registerDrawingQuery(app: VelmoraApp, open: (drawingId: string) => void): void {
  let found = false
  // The second is an older name of the first.
  for (const key of ['drawing', 'drawingId'])
    app.registerQuery({
      key,
      handle: ({ values: [id] }) => {
        if (found) return
        found = isDrawingId(id)
        if (found) open(id)
        else console.warn('图纸id格式有问题')
      },
    })
}
