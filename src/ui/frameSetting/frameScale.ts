import { plainSigns } from '#common/page/typing.ts'

export const frameScales = ['1:1', '1:2', '1:5', '1:10', '1:20', '1:25', '1:50', '1:100', '1:200', '1:500', '1:1000']

/** As the setting stores it; nothing for a text that is no scale. */
export function readFrameScale(text: string): string | undefined {
  const [, sheet, drawing] = /^\s*(\d+(?:\.\d+)?)\s*:\s*(\d+(?:\.\d+)?)\s*$/.exec(plainSigns(text)) ?? []
  return Number(sheet) > 0 && Number(drawing) > 0 ? `${sheet}:${drawing}` : undefined
}

/** Some drawings have the number alone. */
export const frameScaleText = (stored: unknown): string => {
  if (typeof stored !== 'number') return readFrameScale(String(stored ?? '')) ?? '1:1'
  return stored >= 1 ? `1:${stored}` : `${1 / stored}:1`
}
