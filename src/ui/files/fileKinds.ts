/** Kinds of files that a drawing is saved as. */
export const ExportDrawingFileType = {
  dwg: 'dwg',
  dxf: 'dxf',
  pdf: 'pdf',
  pdfRegion: 'pdfRegion',
  zip: 'zip',
  stp: 'stp',
  vmd: 'vmd',
  png: 'png',
  svg: 'svg',
  /** The drawing's own file. */
  source: 'source',
  continuePdf: 'continuePdf',
} as const

interface MimeInfo {
  endSuffix: string
  mime: `${string}/${string}`
  /** Message identifier. */
  des: string
}

/**
 * Rows go by file suffix, not by kind, so kinds such as pdfRegion and continuePdf have none of
 * their own. Suffixes stand in lower case without a dot, since getDownLoadOpts compares them that
 * way; one in capitals would never match.
 */
const MIME_INFO_MAP: readonly MimeInfo[] = [
  { endSuffix: 'dwg', mime: 'image/vnd.dwg', des: 'download.kind.drawing' },
  { endSuffix: 'dxf', mime: 'image/vnd.dxf', des: 'download.kind.drawing' },
  { endSuffix: 'vmd', mime: 'application/octet-stream', des: 'download.kind.drawing' },
  { endSuffix: 'stp', mime: 'model/step', des: 'download.kind.model' },
  { endSuffix: 'pdf', mime: 'application/pdf', des: 'download.kind.document' },
  { endSuffix: 'zip', mime: 'application/zip', des: 'download.kind.archive' },
  { endSuffix: 'png', mime: 'image/png', des: 'download.kind.picture' },
  { endSuffix: 'svg', mime: 'image/svg+xml', des: 'download.kind.picture' },
]

/**
 * Has the shape of the options that the browser's showSaveFilePicker takes; accept maps a MIME
 * type to suffixes with their dot.
 */
export interface PickerOptions {
  startIn: 'downloads'
  types: { description: string; accept: Record<string, string[]> }[]
  suggestedName: string
  id: string
}

/** How the browser asks where to put a file of this name; nothing for kinds that nobody knows. */
export function getDownLoadOpts(fileName: string, textOf: (id: string) => string): PickerOptions | undefined {
  // 'Plan.v2.DWG' gives 'dwg'. Without a dot lastIndexOf is -1, the slice begins at 0, and the
  // whole name counts as the suffix.
  const suffix = fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase()
  const known = MIME_INFO_MAP.find(({ endSuffix }) => endSuffix === suffix)
  return (
    known && {
      startIn: 'downloads',
      types: [{ description: textOf(known.des), accept: { [known.mime]: [`.${suffix}`] } }],
      suggestedName: fileName,
      id: '0',
    }
  )
}
