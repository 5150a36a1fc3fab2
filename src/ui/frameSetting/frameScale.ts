import { plainSigns } from '#common/page/typing.ts'

export const frameScales = ['1:1', '1:2', '1:5', '1:10', '1:20', '1:25', '1:50', '1:100', '1:200', '1:500', '1:1000']

/** How large a millimetre of the sheet is in the drawing; nothing for a text that is no scale. */
export function readFrameScale(text: string): number | undefined {
  const [, sheet, drawing] = /^\s*(\d+(?:\.\d+)?)\s*:\s*(\d+(?:\.\d+)?)\s*$/.exec(plainSigns(text)) ?? []
  return Number(sheet) > 0 && Number(drawing) > 0 ? Number(drawing) / Number(sheet) : undefined
}

export const frameScaleText = (ratio: number): string => (ratio >= 1 ? `1:${ratio}` : `${1 / ratio}:1`)
