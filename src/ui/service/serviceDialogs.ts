import { DlgKeyEnum, WsdDlgNameEnum } from '#common/program/panelKeys.ts'
import { EventManager } from '#common/events.ts'
import { tell } from '#common/program/notify.ts'
import type { DbUser } from '#common/user.ts'
import { ApiServiceErrorCode, TransportError } from '#database/api/errors.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import { openForReading } from '#editor/app/readOnly.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'

/** A connection that is back sooner isn't worth a question. */
const PATIENCE = 30_000

const QUESTION = WsdDlgNameEnum.CONFIRM_DIALOG
const ALERT = DlgKeyEnum.ALERT_DIALOG

/** What the user is told when the server, the session or the connection fails. */
export class ServiceDialogs {
  /** Shown in the header from the moment that the user was asked until the connection is back. */
  isReconnecting = false
  readonly reconnectingChanged = new EventManager()
  private patience?: ReturnType<typeof setTimeout>
  private isAsking = false
  /** Whose session is over: only he can go on here. */
  private signedOut?: string

  constructor(
    private readonly app: VelmoraApp,
    private readonly user: DbUser,
    private readonly page: Pick<Window, 'location' | 'navigator'> = window,
  ) {}

  private text(id: string): string {
    return this.app.intl.formatMessage(id)
  }
  private reload(): void {
    this.page.location.reload()
  }

  /** Without its server the page would not come again, and one can go on working in it. */
  private async reloadIfAnswered(): Promise<void> {
    const problem = await this.app.apiService.getSession().catch((error: unknown) => error)
    if (problem instanceof TransportError) tell('tips.apiService.timeout', {}, 'warning')
    else this.reload()
  }

  private warn(message: string, onCancel: () => unknown): void {
    const inputs = { title: this.text('tips.warning'), message: this.text(message), icon: 'WarningFilled', timeout: -1 }
    this.app.dialogs.showDialog(ALERT, { ...inputs, onCancel })
  }

  // ----- server and session -----

  showApiServiceErrorDialog(message?: string, code?: string, onCancel?: () => unknown): void {
    const isExpired = code === ApiServiceErrorCode.SESSION_EXPIRED
    if (isExpired) this.signedOut ??= this.user.id
    this.app.dialogs.closeAllDialog()
    const goOn = () => {
      if (isExpired) return this.signOut()
      // Once the drawing is there, the work goes on where it was, with all that can be taken back.
      return this.app.editor?.drawing.finished ? undefined : this.reloadIfAnswered()
    }
    this.warn(message || (isExpired ? 'tips.apiService.sessionExpired' : 'tips.apiService.wrong'), onCancel ?? goOn)
  }

  /** The user may have signed in again in another window. Then the work goes on where it stopped. */
  async renewSession(): Promise<boolean> {
    if (this.signedOut === undefined) return false
    try {
      const { user, token } = await this.app.apiService.getSession()
      if (user.id !== this.signedOut) return false
      this.user.setToken(token)
      const { id, account, displayName, organizationId, identify } = user
      this.user.writeData({ id, account, displayName, organizationId, identify })
    } catch {
      return false
    }
    this.signedOut = undefined
    this.app.dialogs.closeDialog(ALERT)
    this.app.drawing?.transactionQueue?.wake()
    return true
  }

  private async signOut(): Promise<void> {
    if (await this.renewSession()) return
    const { app, page } = this
    app.dialogs.closeAllDialog()
    await app.apiService.logout().catch(() => undefined)
    this.user.removeData()
    const { hostname, pathname, search } = page.location
    const { officialHost } = app.appSetting
    if (officialHost && hostname === officialHost)
      page.location.assign(`/login?RedirectUrl=${encodeURIComponent(pathname + search)}`)
  }

  // ----- rights -----

  /**
   * The server ends the connection when a right has changed, and the page asks for it when the connection is back, or when
   * a step was refused. What is on the screen stays there.
   */
  async followRight(): Promise<void> {
    const { app } = this
    const { editor } = app
    // Whoever is signed out has been told.
    if (!editor?.drawing.id || this.signedOut !== undefined) return
    const query = { drawingId: editor.drawing.id, username: this.user.account }
    const right = await app.services.checkHasDrawingWriteAuthAndCache(query).catch(() => undefined)
    if (!right || editor.destroyed) return
    const { updateAuth, noAuth = false } = right
    if (updateAuth !== editor.drawingCanEdit) {
      editor.drawingCanEdit = updateAuth
      editor.authorizationSetting.configChanged?.dispatch()
    }
    if (noAuth) app.stopCoeditConnection()
    const isChanged = !updateAuth && editor.drawingMode === DrawingMode.edit
    if (isChanged) this.onlyRead(editor)
    if (noAuth || isChanged) this.warn(noAuth ? 'tips.right.none' : 'tips.right.read', () => undefined)
  }

  /** What is on the screen stays there, and what was drawn is still sent. */
  private onlyRead(editor: VelmoraEditor2d): void {
    editor.cancelCmd()
    this.app.editorMode = DrawingMode.read
    openForReading(this.app, editor)
    // There has to be a way out of a block that is being edited.
    if (editor.drawing.editingBlockRef) editor.disableCmd.delete('refClose')
  }

  // ----- working together -----

  /** The drawing has fallen behind for good. */
  handleCoeditError(): void {
    this.warn('tips.coeditMiss', () => setTimeout(() => this.reload()))
  }

  private askHowToGoOn(title: string, message: string): void {
    this.isAsking = true
    this.app.dialogs.showDialog(QUESTION, {
      title: this.text(title),
      message: this.text(this.app.drawing?.transactionQueue?.isKept === false ? 'tips.commit.notKept' : message),
      confirmButtonText: 'dialog.reconnect.enterReadOnlyMode',
      cancelButtonText: 'noun.externalReference.refresh',
      unasked: true,
      hideClose: true,
      closeOnPressEscape: false,
      onConfirm: () => {
        if (this.app.editor) this.onlyRead(this.app.editor)
      },
      onCancel: () => this.reloadIfAnswered(),
      onClosed: () => {
        this.isAsking = false
      },
    })
  }

  showWsConnectWrongDialog(): void {
    if (this.isReconnecting) return
    this.setReconnecting(true)
    this.askHowToGoOn('dialog.reconnect.collabConnectionError', 'dialog.reconnect.collabInfoLost')
  }

  showNetworkOfflineDialog(): void {
    this.askHowToGoOn('dialog.reconnect.networkDisconnected', 'dialog.reconnect.networkConnectionInterrupted')
  }

  private setReconnecting(value: boolean): void {
    if (value === this.isReconnecting) return
    this.isReconnecting = value
    this.reconnectingChanged.dispatch()
  }

  followConnection(isLost: boolean): void {
    clearTimeout(this.patience)
    if (isLost) {
      this.patience = setTimeout(() => this.connectionStaysAway(), PATIENCE)
      return
    }
    this.setReconnecting(false)
    // Nobody has to decide any more.
    if (this.isAsking) this.app.dialogs.closeDialog(QUESTION)
  }

  private connectionStaysAway(): void {
    // He has been told already.
    if (this.signedOut !== undefined) return
    // Whoever only reads can go on doing so.
    if (this.app.drawing?.mode === DrawingMode.read) return
    if (this.page.navigator.onLine) this.showWsConnectWrongDialog()
    else this.showNetworkOfflineDialog()
  }
}
