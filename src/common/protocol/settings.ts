import { forAccounts } from './endpoints.ts'

const SETTINGS = 'api/project-management/v1'

/** What the server is set up for. */
export interface SystemSetting {
  /** A stored file, or "default". */
  logo: string
  favicon?: string
  /** Kinds of files into which the server converts drawings. */
  exports: string[]
  /** Whether drawings can be checked against the building code. */
  archCheck?: boolean
}

/** JSON text of the editor's settings: for a discipline's module, by its number, or of one kind. */
export interface UserSetting {
  id: string
  type: string
  settingInfo: string
}

/** JSON texts of the bars that a user has arranged. */
export interface Toolbars {
  left: string
  right: string
  top: string
}

export const settingEndpoints = {
  systemSetting: forAccounts<{ answer: { result: SystemSetting } }>('GET', `${SETTINGS}/organization/setting`),
  userSettings: forAccounts<{ answer: { result: { userSetting: UserSetting[]; toolbar: Partial<Toolbars> } } }>(
    'GET',
    `${SETTINGS}/user/setting-2d`,
  ),
  /** An account has one record of each type: a second one replaces the first and answers its identifier. */
  addUserSetting: forAccounts<{
    body: { type: string | number; settingInfo: string }
    answer: { result: { id: string } }
  }>('POST', `${SETTINGS}/user/setting-2d`, { maxBody: 4 * 1024 * 1024 }),
  updateUserSetting: forAccounts<{
    path: { id: string }
    body: { settingInfo: string }
    answer: { result: { id: string } }
  }>('PUT', `${SETTINGS}/user/setting-2d/:id`, { maxBody: 4 * 1024 * 1024 }),
  setToolbars: forAccounts<{ body: Toolbars; answer: { result: true } }>('PUT', `${SETTINGS}/user/custom-tool`),
}
