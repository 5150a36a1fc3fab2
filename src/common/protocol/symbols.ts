import { forAccounts, MAX_BODY } from './endpoints.ts'
import type { StoredRecord } from './records.ts'

const SYMBOLS = 'api/contentHub/v1.0/symbol/batch'

export const symbolEndpoints = {
  symbols: forAccounts<{ body: { ids: string[] }; answer: StoredRecord[] }>('POST', SYMBOLS),
  /** Everybody may use a symbol; only the account that saved it first may replace it. */
  saveSymbols: forAccounts<{ body: StoredRecord[]; answer: { result: true } }>('PUT', SYMBOLS, { maxBody: MAX_BODY }),
}
