/** How people are shown where there is no picture of them. */

/** More can't be read in a sign as small as those in the header. */
export const DEFAULT_AVATAR_ABBR_NAME_MAX = 1

const chinese = /\p{Script=Han}/u
/** Takes the room of two letters. */
const isWide = (sign: string) =>
  /[\u1100-\u115f\u2e80-\ua4cf\uac00-\ud7a3\uf900-\ufaff\uff00-\uff60\uffe0-\uffe6]/.test(sign) || chinese.test(sign)

/** The beginning of a name, or the end of a Chinese one, in as many signs as there is room for. */
export function getAbbrName(name: string, max: number): string {
  const signs = [...name.trim()]
  if (max === 1) return signs[0] ?? ''
  let room = 2 * max
  const fromEnd = chinese.test(name) && room > 2
  const kept: string[] = []
  for (const sign of fromEnd ? signs.reverse() : signs) {
    const width = isWide(sign) ? 2 : 1
    if (width > room) break
    kept.push(sign.trim())
    room -= width
    if (!room) break
  }
  return (fromEnd ? kept.reverse() : kept).join('')
}

export function getBorderWidth(border: unknown, size: number): number {
  if (border === true) return size < 40 ? 1 : 2
  return typeof border === 'number' && border > 0 ? border : 0
}
