import type { DbUser } from '#common/user.ts'
import { ApiServiceErrorCode, eventApiServiceError } from '#database/api/errors.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import { DbFontStore } from '#database/entities/text/fontStore.ts'
import { validToken } from '#editor/app/sessionWatch.ts'
import { whenIdle } from '#editor/cache/idleTime.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { findBlocksWithoutDefinition, getRelatedPatches } from './lostDefinitions.ts'
import { ServiceDialogs } from './serviceDialogs.ts'

/** Milliseconds that a busy page lets them wait. */
const PATIENCE = 500

/** Offers a repair only where something was recorded that can be brought back. */
async function offerRepair(app: VelmoraApp): Promise<void> {
  const { drawing } = app
  if (!drawing || drawing.mode === DrawingMode.read) return
  const lost = findBlocksWithoutDefinition(drawing)
  const found = await Promise.all(lost.map((entity) => getRelatedPatches(entity, drawing, app.options.store)))
  const patches = [...new Map(found.flat().map((patch) => [patch.payload.id, patch])).values()]
  if (patches.length) app.dialogs.showDialog('render-error-dialog', { patches })
}

/** Tells of it when others' changes don't arrive. */
function initReconnectDialog(app: VelmoraApp, dialogs: ServiceDialogs): void {
  app.coediting.connectionChanged.addEventListener((isLost) => {
    dialogs.followConnection(isLost)
    if (isLost) return
    void dialogs.followRight()
    void DbFontStore.getInstance().loadFailedAgain()
  })
  app.events.drawingOutOfStep.addEventListener(() => dialogs.handleCoeditError())
}

/** Connects the dialogs with what they speak of, for the life of the page. */
export function followServices(app: VelmoraApp, user: DbUser): ServiceDialogs {
  const dialogs = new ServiceDialogs(app, user)
  eventApiServiceError.addEventListener(({ message, code }) => {
    if (code === ApiServiceErrorCode.UNAUTHORIZED) void dialogs.followRight()
    else dialogs.showApiServiceErrorDialog(message, code)
  })
  initReconnectDialog(app, dialogs)
  let isLooking = false
  app.events.drawingRenderError.addEventListener(() => {
    // However many blocks tell of it, one look through the drawing finds them all.
    if (isLooking) return
    isLooking = true
    void whenIdle(PATIENCE).then(() => {
      isLooking = false
      return offerRepair(app)
    })
  })
  window.addEventListener('focus', () => void dialogs.renewSession())
  validToken({
    expireTime: () => app.sessionExpireTime,
    lastResponse: () => app.apiService.http.lastResponse,
    onExpired: () => dialogs.showApiServiceErrorDialog(),
  })
  // Without a server they could not be fetched any more when they are needed.
  void whenIdle(PATIENCE)
    .then(() => Promise.all(['alert-dialog', 'confirm-dialog'].map((key) => app.registries.panels.get(key)?.())))
    .catch((error) => console.warn(error))
  return dialogs
}
