/** Names of font families, and the files that come with the program for them. */

/**
 * The form in which families are compared and stored: drawings name them with folders, capitals and endings. In a damaged
 * record the name may be no text, which must not keep the drawing from opening.
 */
export function formatFontFamilyName(name: string | undefined | null): string {
  const file = (typeof name === 'string' ? name : '').split(/[\\/]/).at(-1) as string
  return file
    .replace(/\.[a-z0-9]{1,4}$/i, '')
    .trim()
    .toLowerCase()
}

const files: Readonly<Record<string, string>> = {
  verdana: 'verdana.woff',
  arial: 'arial.woff',
  isocpeur: 'isocpeur.ttf',
  tahoma: 'tahoma.woff',
  simhei: 'simhei.woff',
  sjqy: 'SJQY.woff',
  gdt: 'gdt____.woff',
  gbgdt: 'gbgdt.woff',
  sourcehansanscn: 'SourceHanSansCN-Normal.woff',
  kaiti: 'simkai.woff',
  simkai: 'simkai.woff',
  simsun: 'SimSun.woff',
}

/** The file of a family in a folder of original fonts. */
export const getTtfByFontFamily = (family: string): string =>
  Object.hasOwn(files, family) ? files[family] : `${family}.ttf`

/** The program ships few fonts that stand in for many. */
const standIns: Readonly<Record<string, readonly string[]>> = {
  'arial.woff': ['verdana.woff', 'tahoma.woff'],
  'SimSun.woff': [
    'simhei.woff',
    'simkai.woff',
    'SJQY.woff',
    'SourceHanSansCN-Normal.woff',
    'microsoft yahei.ttf',
    'ms-gothic.ttf',
  ],
  'simplex.ttf': [
    'romans.ttf',
    'txt.ttf',
    'monotxt.ttf',
    'isocp2.ttf',
    'isocpeur.ttf',
    'gbenor.ttf',
    'tssdeng.ttf',
    'tssdeng1.ttf',
    'tssdeng2.ttf',
    'tssdeng21.ttf',
  ],
  'complex.ttf': ['romanc.ttf'],
  'gbcbig.ttf': ['hztxt.ttf', 'hzdx.ttf', 'hzfs.ttf', 'hzht.ttf', 'hzkt.ttf', 'hzst.ttf', 'ht.ttf'],
}
const shipped = new Map(Object.entries(standIns).flatMap(([file, names]) => names.map((name) => [name, file] as const)))

export function shippedFile(family: string): string {
  const file = getTtfByFontFamily(family)
  return shipped.get(file) ?? file
}

export const DEFAULT_FONT_FAMILY_LIST = ['simplex', 'simsun', 'tggj', 'gbgdt', 'gdt'] as const
export const DEFAULT_BIG_FONT_FAMILY_LIST = ['simplex', 'gbcbig', 'tggj', 'gbgdt', 'gdt'] as const

/** Families whose files come with the program, as the font pickers offer them. */
export const builtInFamilies: readonly string[] = [
  'simSun',
  'simhei',
  'simkai',
  'kaiti',
  'SourceHanSansCN',
  'sjqy',
  'Microsoft Yahei',
  'ms-gothic',
  'arial',
  'verdana',
  'tahoma',
  'isocpeur',
  'isocp2',
  'txt',
  'monotxt',
  'romans',
  'romanc',
  'romand',
  'complex',
  'gbenor',
  'gbeitc',
  'gbcbig',
  'hztxt',
  'hzdx',
  'hzfs',
  'hzht',
  'hzkt',
  'hzst',
  'ht',
  'tssdeng',
  'tssdeng1',
  'tssdeng2',
  'tssdeng21',
]

export const bigFamilies: ReadonlySet<string> = new Set(['simSun', 'simkai', 'SourceHanSansCN', 'gbcbig'])

/** Other names of families that there are. */
const otherNames: Readonly<Record<string, string>> = {
  宋体: 'simsun',
  新宋体: 'simsun',
  nsimsun: 'simsun',
  仿宋: 'simsun',
  仿宋_gb2312: 'simsun',
  fangsong: 'simsun',
  黑体: 'simhei',
  楷体: 'simkai',
  楷体_gb2312: 'simkai',
  微软雅黑: 'microsoft yahei',
  'ms gothic': 'ms-gothic',
}

/** The family to use in place of one that has no file. */
export function getFontMappingByFontFamily(name: string | undefined): { fontFamily: string } {
  const family = formatFontFamilyName(name)
  return { fontFamily: otherNames[family] ?? family }
}
