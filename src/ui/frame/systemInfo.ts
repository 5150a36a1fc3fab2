import type { SystemSetting } from '#common/protocol/settings.ts'
import { localTexts, readLocal, type TextStorage, writeLocal } from '#common/page/storage.ts'
import { type PageState, usePageState } from '../kit/state/pageState.ts'

/** What the server is set up for, and its signs. It is known from the last visit until the server has answered. */

const STORAGE_KEY = 'system-setting-info'
const FILE_PATH = '/api/fileManagerHub/v1.0/fileTransfer/downloadByPath?path='

export type SystemInfo = Partial<SystemSetting> & { logo: string }

declare module '#ui/kit/state/pageState.ts' {
  interface PageStates {
    drawingName: string
    systemInfo: SystemInfo
  }
}

const addressOf = (path: string) => (path.startsWith(FILE_PATH) ? path : FILE_PATH + encodeURIComponent(path))

export function setSystemInfo(
  info: Partial<SystemSetting>,
  state: PageState,
  storage: TextStorage = localTexts,
  page: Document | undefined = globalThis.document,
): void {
  const { logo = 'default', ...rest } = { ...state.get('systemInfo'), ...info }
  const next = { ...rest, logo: logo === 'default' ? logo : addressOf(logo) }
  state.set('systemInfo', next)
  writeLocal(STORAGE_KEY, next, storage)
  const icon = page?.querySelector<HTMLLinkElement>('link[rel~=icon]')
  if (icon && next.favicon) icon.href = addressOf(next.favicon)
}

interface SettingApi {
  getSystemSetting(): Promise<SystemSetting>
}

export async function setSystemInfoFromRemove(api: SettingApi, state: PageState, storage = localTexts): Promise<void> {
  setSystemInfo(readLocal<Partial<SystemSetting>>(STORAGE_KEY, {}, storage) ?? {}, state, storage)
  setSystemInfo(await api.getSystemSetting(), state, storage)
}

export const useSystemInfo = (): SystemInfo => usePageState('systemInfo')[0] ?? { logo: 'default' }

/** Whether the server can turn drawings into files of that kind, as far as is known since the last visit. */
export const converts = (kind: string, storage: TextStorage = localTexts): boolean =>
  readLocal<Partial<SystemSetting>>(STORAGE_KEY, {}, storage)?.exports?.includes(kind) ?? false
