/** A name that was typed, as a file may be called. */
export const pdfName = (name: string): string => `${name.replace(/[\\/:*?"<>|]+/g, ' ').trim() || 'drawing'}.pdf`
