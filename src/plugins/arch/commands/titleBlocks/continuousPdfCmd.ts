import { contentWithin, isPrinted } from '#commands/print/content.ts'
import { fullPaper, papers, roomyPaper, sheetOf } from '#commands/print/papers.ts'
import { boxOfRegion } from '#commands/print/printWindow.ts'
import { pdfName } from '#commands/print/regionPdf.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { tell } from '#common/program/notify.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { openDownloadDialog } from '#common/page/page.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbFrame } from '#database/entities/block/reference.ts'
import type { Rect } from '#geometry/base/types.ts'
import { makePdf, type Paper, type PdfPage } from '#render/pdf/makePdf.ts'
import { framesOf, spaceOf, spacesOf } from './frameTexts.ts'
import { sortFrames } from './labels.ts'

interface Params {
  /** The key of a paper; "own" for that of each title block. */
  template: string
  fileName: string
}
const OWN = 'own'
/** Long enough for the browser to take the file over. */
const TAKEN = 10_000

interface Sheets extends Params {
  sheets: DbEntity[]
}

const usualScales = [1, 2, 5, 10, 20, 25, 30, 50, 75, 100, 150, 200, 250, 300, 500, 1000, 2000, 5000]

/** Somebody's own title block is as large as a paper, at some scale. */
function isOwnTitleBlock(entity: DbEntity): boolean {
  if (!entity.existBlock()) return false
  const { width, height } = regionOf(entity)
  return usualScales.some((scale) => fullPaper(width / scale, height / scale) !== undefined)
}
const isSheet = (entity: DbEntity): boolean =>
  isDbFrame(entity) || entity.typeName === ObjectNameEnum.Rect || isOwnTitleBlock(entity)

/** As one leafs through them. */
function inOrder(sheets: readonly DbEntity[]): DbEntity[] {
  const frames = sortFrames(sheets.filter(isDbFrame))
  const others = sheets.filter((sheet) => !isDbFrame(sheet)).sort((a, b) => a.bbox().minX - b.bbox().minX)
  return [...frames, ...others]
}

const regionOf = (sheet: DbEntity): Rect => {
  const { minX, minY, maxX, maxY } = sheet.bbox()
  return { x: minX, y: maxY, width: maxX - minX, height: maxY - minY }
}

const isPaper = (entity: DbEntity, scale = 1): boolean => {
  const { width, height } = regionOf(entity)
  return isPrinted(entity) && fullPaper(width / scale, height / scale) !== undefined
}
/**
 * Where no title block of the library stands, one's own are blocks as large as a paper, in the model at the scale of the
 * drawing. On a sheet an outline is one as well.
 */
function ownTitleBlocks(drawing: DbDrawing): DbEntity[] {
  const { layouts, systemVariable } = drawing
  const model = drawing.entities()
  const inModel = model.some(isDbFrame)
    ? []
    : model.filter((entity) => entity.existBlock() && isPaper(entity, systemVariable.drawingRatio))
  const onSheets = layouts.flatMap((layout) => {
    const entities = layout.entities()
    if (entities.some(isDbFrame)) return []
    return entities.find((entity) => (entity.existBlock() || isSheet(entity)) && isPaper(entity)) ?? []
  })
  return [...inModel, ...onSheets]
}

/**
 * The paper of somebody's own title block. An A3 at 1:100 is as large as an A1 at 1:50, so the scale for which the space
 * is drawn counts first, and then those nearest to it.
 */
export function ownPaper({ width, height }: Pick<Rect, 'width' | 'height'>, ratio: number): string | undefined {
  const farness = (scale: number) => Math.abs(Math.log(scale / ratio))
  const scales = [ratio, ...[...usualScales].sort((a, b) => farness(a) - farness(b))]
  return scales.flatMap((scale) => fullPaper(width / scale, height / scale) ?? [])[0]
}

/** Title blocks know how large they are on paper. */
function paperOf(sheet: DbEntity, { width, height }: Rect, template: string): Paper {
  const size = template === OWN && isDbFrame(sheet) ? sheet.symbol?.attrs.size : undefined
  const [own, other] = [Number.parseFloat(size?.width), Number.parseFloat(size?.height)]
  if (own > 0 && other > 0) return { width: own, height: other, isCentered: true }
  const { drawing } = sheet
  const ratio = spaceOf(sheet, drawing) === drawing ? drawing.systemVariable.drawingRatio || 1 : 1
  // A frame without the margins around it is as large as no paper.
  const drawn = () => ownPaper({ width, height }, ratio) ?? roomyPaper(width / ratio, height / ratio)
  const key = template === OWN ? (drawn() ?? 'A3 full') : template
  return { ...sheetOf(key, width >= height), isCentered: true }
}

class ContinuousPdfJig extends ParamsJig<Params, Sheets> {
  readonly fields: readonly ParamField<Params>[] = [
    {
      ...{ field: 'template', message: 'arch.pdf.paper', kind: 'select', default: OWN },
      options: [
        { value: OWN, message: 'arch.pdf.ownPaper' },
        ...[...papers.keys()].filter((key) => key.includes('full')).map((value) => ({ value })),
      ],
    },
    { field: 'fileName', message: 'arch.pdf.fileName', kind: 'text', default: '' },
  ]

  override onPrepare(): void {
    super.onPrepare()
    // The name of another drawing would be wrong here.
    this.changeParams({ fileName: this.drawing.attrs.name ?? '' })
  }
  override onStartStage(): void {
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('arch.pdf.select'))
    const { selectSet } = this.drawing
    selectSet.removeEntitiesImp(selectSet.data.filter((entity) => !isSheet(entity)))
    void this.acquireSelectionSet(selectSet.data, undefined, { filterFunction: isSheet, hideSelectedGripPoints: true })
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return source === 'enter'
  }
  protected override onParamsChanged(): void {}

  /** Without a selection all title blocks, also those that somebody drew himself. */
  override onStopStage(): void {
    const { drawing, params } = this
    const chosen = drawing.selectSet.data
    const all = chosen.length ? chosen : [...framesOf(drawing), ...ownTitleBlocks(drawing)]
    const sheets = spacesOf(drawing).flatMap((space) =>
      inOrder(all.filter((sheet) => spaceOf(sheet, drawing) === space)),
    )
    if (sheets.length) this.end({ ...params, sheets })
    else {
      tell('arch.pdf.none', {}, 'warning')
      this.cancel()
    }
  }
  override cleanup(): void {
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}

/** Many sheets in one file, a page for each. */
export default class ContinuousPdfCmd extends BaseCmd<Sheets> {
  override initJig(attrs: this['attrs']) {
    return new ContinuousPdfJig(attrs)
  }
  override async onEnd(chosen?: Sheets): Promise<void> {
    if (!chosen) return
    const { drawing } = this
    const pages = chosen.sheets.map((sheet): PdfPage => {
      const region = regionOf(sheet)
      const paper = paperOf(sheet, region, chosen.template)
      return {
        ...contentWithin(drawing, boxOfRegion(region), spaceOf(sheet, drawing)),
        region,
        paper,
        hasWeights: true,
      }
    })
    try {
      const bytes = await makePdf(pages)
      openDownloadDialog(new Blob([bytes], { type: 'application/pdf' }), pdfName(chosen.fileName), TAKEN)
    } catch (error) {
      console.error('The sheets could not be exported', error)
      tell('tips.print.failed', {}, 'error')
    }
  }
}
