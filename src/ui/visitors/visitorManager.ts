import { guid } from '#common/ids.ts'
import { readLocal, type TextStorage, localTexts, writeLocal } from '#common/page/storage.ts'
import type { DbUser } from '#common/user.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import type { CommandAttrs } from '#editor/ports.ts'
import { NAME_TAKEN, REGISTER } from './keys.ts'

/** Who somebody without an account says he is, in one drawing. */
export interface Visitor {
  drawingId: string
  browserId: string
  userName: string
  orgName: string
}

/** The server's answer to the name of a visitor. */
interface Duplication {
  /** Somebody has that name already. */
  conflict?: boolean
  /** One that is free. */
  usable?: string
  browserId?: string
  orgName?: string
}

type UsedApp = Pick<VelmoraApp, 'appSetting' | 'getUrlDrawingId' | 'apiService' | 'triggerCmd'> & {
  dialogs: Pick<VelmoraApp['dialogs'], 'showDialog'>
}

const keyOf = (drawingId: string) => `visitor.${drawingId}`

/** The visitor who has this page open; nothing for people with an account. */
export const visitorOf = (
  drawingId: string,
  user: Pick<DbUser, 'isAnonymous'>,
  storage: TextStorage = localTexts,
): Visitor | undefined =>
  user.isAnonymous ? readLocal<Visitor | undefined>(keyOf(drawingId), undefined, storage) : undefined

/** People without an account give a name before they draw by hand. */
export class VisitorManager {
  constructor(
    private readonly app: UsedApp,
    private readonly user: DbUser,
    private readonly storage: TextStorage = localTexts,
  ) {}

  checkEnabled(): boolean {
    return this.app.appSetting.visitors === true && !this.isUserLogined()
  }
  isUserLogined(): boolean {
    return this.user.isLogin() && !this.user.isAnonymous
  }
  checkHasData(): boolean {
    return Boolean(this.data?.userName)
  }
  get data(): Visitor | undefined {
    return visitorOf(this.app.getUrlDrawingId() ?? '', this.user, this.storage)
  }

  /** What he writes from now on bears his name. */
  useName(): void {
    const { data } = this
    if (data) this.user.writeData({ displayName: data.userName, organization: data.orgName || undefined })
  }

  private save(userName: string, orgName: string, browserId = this.data?.browserId ?? guid()): void {
    const drawingId = this.app.getUrlDrawingId() ?? ''
    const visitor: Visitor = { drawingId, browserId, userName, orgName }
    writeLocal(keyOf(drawingId), visitor, this.storage)
    this.useName()
  }

  /** Asks who he is. What was typed before is there again. */
  register(onCreated: () => void, typed: { userName?: string; orgName?: string } = {}): void {
    this.app.dialogs.showDialog(REGISTER, { ...typed, visitors: this, onCreated })
  }

  /** Rejects when the server can't tell whether the name is free; nothing is kept then. */
  async submitVisitorData(userName: string, orgName: string, callback: () => void): Promise<void> {
    const drawing_id = this.app.getUrlDrawingId() ?? ''
    const answer: Duplication = await this.app.apiService.checkVisitorDuplication({
      drawing_id,
      display_name: userName,
    })
    if (!answer.conflict) {
      this.save(userName, orgName)
      callback()
      return
    }
    const { usable = '', browserId, orgName: known = '' } = answer
    this.app.dialogs.showDialog(NAME_TAKEN, {
      userName,
      usable,
      onCurrent: () => {
        this.save(usable || userName, known, browserId)
        callback()
      },
      onSuffix: () => this.register(callback, { userName: usable, orgName }),
    })
  }

  /** Whether a command may run now. One that has to wait for the name starts by itself afterwards. */
  customIsAllowedCmd = (cmd: string, attrs?: CommandAttrs): boolean => {
    if (cmd !== 'HandDrawCmd' || !this.checkEnabled() || this.checkHasData()) return true
    this.register(() => this.app.triggerCmd({ cmd, attrs }))
    return false
  }
}
