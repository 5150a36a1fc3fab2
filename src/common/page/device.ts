import { localTexts, type TextStorage } from './storage.ts'
import { UAParser } from './userAgent.ts'

/** Which form of the page the user wants, whatever the device says about itself. */
export const EndEnum = { pad: 'pad', pc: 'pc' } as const
export type EndEnum = keyof typeof EndEnum

export const END_KEY = 'pad-end'

export interface Device {
  isPad: boolean
  isPhone: boolean
}

/** Some tablets call themselves desktop computers, but have neither mouse nor trackpad. */
const isHeld = () => globalThis.matchMedia?.('(hover: none) and (pointer: coarse)').matches === true

/** One answer for the whole page: bars and panels have forms of their own for tablets and telephones. */
export function readDevice(userAgent?: string, storage: TextStorage = localTexts): Device {
  const wanted = storage.getItem(END_KEY)
  if (wanted === EndEnum.pad || wanted === EndEnum.pc) return { isPad: wanted === EndEnum.pad, isPhone: false }
  const type = new UAParser(userAgent).device.type ?? (userAgent === undefined && isHeld() ? 'tablet' : undefined)
  return { isPad: type === 'tablet', isPhone: type === 'mobile' }
}
