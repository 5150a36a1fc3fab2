import { forAccounts } from './endpoints.ts'

const DUCT_SETTING = 'api/project-management/v1/user/duct-setting'
const MB = 1024 * 1024

/** How somebody has air ducts drawn: the JSON text of what differs from the usual values. */
export const ductSettingEndpoints = {
  /** Without a text before the first one was stored; the difference is its `data`. */
  ductSetting: forAccounts<{ answer: { result: { ductSetting?: string } } }>('GET', DUCT_SETTING),
  setDuctSetting: forAccounts<{ body: { ductSetting: string }; answer: { result: true } }>('PUT', DUCT_SETTING, {
    // A text of a megabyte is longer within the JSON of the request.
    maxBody: 4 * MB,
  }),
}
