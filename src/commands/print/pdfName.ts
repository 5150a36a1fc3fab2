/** The name of a drawing, or one that was typed, perhaps with its ending, as a file may be called. */
export function fileNameOf(name: unknown, type: string): string {
  const plain = String(name ?? '')
    // biome-ignore lint/suspicious/noControlCharactersInRegex: no file name has them
    .replace(/[\\/:*?"<>|\u0000-\u001f]+/g, ' ')
    .replace(/^[\s.]+|\s+$/g, '')
  const ending = `.${type}`
  const own = plain.toLowerCase().endsWith(ending) ? plain.slice(0, -ending.length) : plain
  return (own.slice(0, 200) || 'drawing') + ending
}

export const pdfName = (name: string): string => fileNameOf(name, 'pdf')
