import { type ById, forAccounts, MAX_BODY } from './endpoints.ts'

const TEMPLATES = 'api/project-management/v1/size-excel-rule'
const TOLERANCES = 'api/project-management/v1/tolerance-template'
const SYMBOLS = 'uie/api/v1.0/sdk/keySymbol'

// ----- workbooks -----

export interface PictureRecord {
  /** A data address. */
  base64: string
  width: number
  height: number
  /** The editor with the drawing. */
  hyperlink: string
}

/** What is written into one sheet. Rows count from 1, columns are letters. */
export interface SheetSetting {
  sheetName: string
  dimensionSetting: {
    firstRow: number
    /** Headings for a sheet that has none. */
    titles?: string[]
    columns: string[]
    rows: string[][]
  } | null
  /** A picture from its upper left cell to the lower right one. */
  imageSetting: { cell: string; endCell?: string; picture: PictureRecord }[] | null
  /** `cellX` is the row; `cellY` is the column, and "A" is 0. */
  detailsSetting?: { cellX: number; cellY: number; content: string }[]
}

/** What is known of a sheet of a template. */
export interface SheetRecord {
  sheetName: string
  /** 1 when somebody has said what goes where. */
  configState: 0 | 1
  /** `SheetRule` as JSON text. */
  ruleInfo: string
}

export interface SizeTemplate {
  id: string
  name: string
  excelPath: string
  /** `SheetRecord[]` as JSON text. */
  info: string
}

export interface ColumnConfig {
  label: string
  value: [string]
}

// ----- tolerances -----

export interface ToleranceRecord {
  type: string
  leftRange: string
  rightRange: string
  tolerance: string
  angleTolerance: number
  isDefault: boolean
  templateName: string
  index: number
}

export interface ToleranceTemplate {
  template_id: string
  template_name: string
}

// ----- key symbols -----

export const KeyDimensionType = { block: 'block', text: 'text', nonBlock: 'nonBlock' } as const
export type KeyDimensionType = keyof typeof KeyDimensionType

export interface KeySymbolLevel {
  id: string
  name: string
}

export interface StoredKeySymbol {
  id: string
  symbolType: KeyDimensionType
  /** What marks a dimension, as JSON text. */
  symbolJson: string
}

type Answer<T> = { answer: { result: T } }

/** Everything belongs to the account, but for templates that it shares with the company. */
export const extractionEndpoints = {
  sizeTemplates: forAccounts<{ query: { is_company: boolean } } & Answer<SizeTemplate[]>>('GET', TEMPLATES),
  addSizeTemplate: forAccounts<{ body: FormData } & Answer<SizeTemplate>>('POST', TEMPLATES, { maxBody: MAX_BODY }),
  updateSizeTemplate: forAccounts<{ body: Pick<SizeTemplate, 'id' | 'info'>; answer: string }>('PUT', TEMPLATES),
  deleteSizeTemplate: forAccounts<ById & Answer<true>>('DELETE', `${TEMPLATES}/:id`),
  /** The columns that an example row has. */
  templateColumns: forAccounts<ById & { query: { sheet: string; row: number } } & Answer<ColumnConfig[]>>(
    'GET',
    `${TEMPLATES}/:id/columns`,
  ),
  /** Answers a workbook, made from a template or without one. */
  exportExcelByRule: forAccounts<{ body: { templatePath: string; sheetSettings: SheetSetting[] } }>(
    'POST',
    `${TEMPLATES}/export`,
    { maxBody: MAX_BODY },
  ),
  /** The same for a workbook that comes along. */
  updateExcel: forAccounts<{ body: FormData }>('POST', `${TEMPLATES}/updateExcel`, { maxBody: MAX_BODY }),

  toleranceTemplates: forAccounts<{ answer: ToleranceTemplate[] }>('GET', TOLERANCES),
  toleranceRows: forAccounts<ById & { answer: ToleranceRecord[] }>('GET', `${TOLERANCES}/:id`),
  saveToleranceTemplate: forAccounts<{ body: ToleranceRecord[]; answer: ToleranceTemplate }>('POST', TOLERANCES),
  deleteToleranceTemplate: forAccounts<ById & { answer: string }>('DELETE', `${TOLERANCES}/:id`),

  keySymbolLevels: forAccounts<{ answer: KeySymbolLevel[] }>('GET', `${SYMBOLS}/level`),
  /** Answers them in the same order. */
  addKeySymbolLevels: forAccounts<{ body: { name: string }[]; answer: KeySymbolLevel[] }>('POST', `${SYMBOLS}/level`),
  renameKeySymbolLevels: forAccounts<{ body: KeySymbolLevel[] } & Answer<true>>('PUT', `${SYMBOLS}/level`),
  deleteKeySymbolLevels: forAccounts<{ body: string[] } & Answer<true>>('DELETE', `${SYMBOLS}/level`),
  keySymbols: forAccounts<{ query: { symbolLevelId: string; symbolType?: string }; answer: StoredKeySymbol[] }>(
    'GET',
    `${SYMBOLS}/getAllKeySymbols`,
  ),
  addKeySymbol: forAccounts<{
    body: Omit<StoredKeySymbol, 'id'> & { symbolLevelId: string }
    answer: StoredKeySymbol
  }>('POST', SYMBOLS, { maxBody: MAX_BODY }),
  deleteKeySymbols: forAccounts<{ body: string[] } & Answer<true>>('DELETE', SYMBOLS),
}
