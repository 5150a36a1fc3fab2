/*
 * Sends the extracted rows to the server and offers the workbook that comes back as a download.
 * Both exports first gather the settings of the sheets, with the pictures and title block texts
 * that their rules ask for, and then post them, either as a plain body or as a form beside the
 * user's own file. Gathering and posting run under one loading state, and a failure in either is
 * told to the user and answered with false, so callers get a boolean instead of an exception.
 */
import { tell, UserError } from '#common/program/notify.ts'
import { openDownloadDialog } from '#common/page/page.ts'
import { extractionEndpoints, type SheetRecord, type SheetSetting } from '#common/protocol/extraction.ts'
import { ApiService } from '#database/api/apiService.ts'
import type { HttpClient } from '#database/api/httpClient.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import type { Point } from '#geometry/base/types.ts'
import { withLoading } from '../../kit/state/withLoading.ts'
import { readDetail, textPool } from './details.ts'
import { frameContents, getPreview } from './pictures.ts'
import { type Content, needsPicture, plainList, sheetSettings } from './sheetSettings.ts'

/** Large lists with pictures take their time. */
const TIMEOUT = 120_000
const TAKEN = 10_000

export interface ExportChoice {
  /** None for a plain list. */
  sheetInfos: SheetRecord[]
  excelPath: string
  templateId: string
  /** Corners of what the pictures show. */
  region: Point[]
}

/**
 * With no sheets, `settingsFor` returns one plain list and never looks at the drawing, so the
 * empty region does no harm.
 */
export const plainChoice: ExportChoice = { sheetInfos: [], excelPath: '', templateId: '', region: [] }

/** A failure reaches only the caller, whose dialog stays open with what was typed. */
export const request: HttpClient['call'] = (endpoint, input, settings) =>
  ApiService.instance.http.call(endpoint, input, { silent: true, ...settings })

/** Tells what the server has against it, or that something went wrong. */
export function tellFailure(error: unknown, otherwise: string): void {
  console.error(error)
  // A UserError brings its own message and values; for anything else the user sees only the
  // caller's general text, and the console keeps the details.
  if (error instanceof UserError) tell(error.messageId, error.values, 'error')
  else tell(otherwise, {}, 'error')
}

/**
 * Entities that cannot be edited count too, since the picture only reads them.
 */
const within = ({ drawingView }: VelmoraEditor2d, region: readonly Point[]): DbEntity[] =>
  drawingView.getSelectUtil().setRequireEditable(false).getEntitiesInPolygon(region, { mode: 'intersect' })

async function settingsFor(
  editor: VelmoraEditor2d,
  { sheetInfos, region }: ExportChoice,
  content: Content,
): Promise<SheetSetting[]> {
  if (!sheetInfos.length) return [plainList(content)]
  const { drawing } = editor
  const entities = drawing.activeEntities
  // `shown` is a function so that entities are searched only when some sheet wants that kind of
  // picture; otherwise the answer is null at no cost.
  const picture = (genMode: 'global' | 'region', shown: () => DbEntity[]) =>
    needsPicture(sheetInfos, genMode) ? getPreview(drawing, shown()) : null
  // Collected once, because each detail of each sheet looks through the same texts.
  const pool = textPool(entities)
  return sheetSettings(
    sheetInfos,
    content,
    {
      region: await picture('region', () => within(editor, region)),
      global: await picture('global', () => frameContents(entities)),
    },
    (key, orientation) => readDetail(pool, key, orientation),
  )
}

async function download(name: string, work: () => Promise<unknown>, failed: string): Promise<boolean> {
  try {
    // The cast holds because the work of both callers ends in a request with responseType 'blob';
    // a new caller has to do the same.
    const file = (await withLoading(work)) as Blob
    openDownloadDialog(file, `${name}.xlsx`, TAKEN)
    return true
  } catch (error) {
    tellFailure(error, failed)
    return false
  }
}

/** A new workbook, from a template or as a plain list. */
export const buildExcel = (editor: VelmoraEditor2d, choice: ExportChoice, content: Content, name: string) =>
  download(
    name,
    async () => {
      // The settings are awaited inside the work, so a picture that fails to draw ends in the
      // catch of `download`, just like a failed request.
      const body = { templatePath: choice.excelPath, sheetSettings: await settingsFor(editor, choice, content) }
      return request(extractionEndpoints.exportExcelByRule, { body }, { responseType: 'blob', timeout: TIMEOUT })
    },
    'dialog.exportConfig.exportException',
  )

/** The rows in a workbook that the user has already. */
export const updateExcel = (
  editor: VelmoraEditor2d,
  file: File,
  choice: ExportChoice,
  content: Content,
  name: string,
) =>
  download(
    name,
    async () => {
      const body = new FormData()
      body.set('file', file)
      // A form field holds text or a file, so the settings travel as a JSON string here.
      body.set('content', JSON.stringify({ sheetSettings: await settingsFor(editor, choice, content) }))
      return request(extractionEndpoints.updateExcel, { body }, { responseType: 'blob', timeout: TIMEOUT })
    },
    'dialog.exportConfig.exportException',
  )
