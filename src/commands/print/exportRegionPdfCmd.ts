/*
 * Asks for a paper size and two corners, then dispatches a record that describes the region to be
 * saved as PDF. The jig collects the answers and previews the rectangle, and the command turns the
 * finished answers into a window on the sheet. Both build the rectangle with the same function and
 * the viewport's transform, so the exported region matches the previewed one.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Point } from '#geometry/base/types.ts'
import { rectOnScreen } from '../selection/selectionArea.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { AskJig, type Question } from '../framework/stages/askJig.ts'
import { DEFAULT_PAPER, papers } from './papers.ts'
import { boxOfRegion, onSheet, type PrintWindow, regionOf, windowOfRect } from './printWindow.ts'

interface Region {
  /** A key of the paper table. */
  size: string
  from: Point
  to: Point
}

/** What whoever makes the file is told. */
export interface RegionExport extends PrintWindow {
  min: Point
  max: Point
  fileType: 'pdfRegion'
  fileName: string
  template: string
}

class RegionJig extends AskJig<Region> {
  readonly questions: readonly Question<Region>[] = [
    {
      key: 'size',
      kind: 'text',
      ask: 'noun.print.sheetSize',
      proposal: () => DEFAULT_PAPER,
      // Only keys of the paper table pass, so the size can serve as the template later.
      refuse: (size: string) => (papers.has(size) ? undefined : 'noun.inputErr'),
    },
    { key: 'from', kind: 'point', ask: () => this.text('cmd.specify.A', { A: 'cmd.region.exportRegion' }) },
    {
      key: 'to',
      kind: 'point',
      ask: 'noun.specifyOtherCornerPoint',
      from: ({ from }: Region) => from,
      isCorner: true,
      refuse: (to: Point) => {
        // Two corners on one vertical or horizontal line give a width or height of 0 and are
        // refused.
        const { width, height } = this.rectTo(to)
        return width && height ? undefined : 'noun.inputErr'
      },
    },
  ]

  rectTo(to: Point) {
    // Without a first corner the point stands for both, which gives an empty rectangle.
    return rectOnScreen(this.answers.from ?? to, to, this.view.getTransformInActiveViewport())
  }

  protected override onPoint(point: Point): void {
    // Nothing is previewed until the first corner is known.
    const rect = this.answers.from && this.rectTo(point)
    this.setPreviewEntity('region', rect && { typeName: ObjectNameEnum.Rect, ...rect, color: DEFAULT_COLOR.grey })
  }
}

export default class ExportRegionPDFCmd extends BaseCmd<Region> {
  override clearPreviewWhenEnded = true

  override initJig(attrs: this['attrs']) {
    return new RegionJig(attrs)
  }

  override onEnd(region?: Region): void {
    if (!region) return
    const { fileName = '' } = this.attrs as { fileName?: string }
    const rect = rectOnScreen(region.from, region.to, this.view.getTransformInActiveViewport())
    const window = onSheet(windowOfRect(rect), this.view.getActiveViewportMatrix())
    // The box is taken after onSheet, so min and max agree with the window spread into the record.
    const { minX, minY, maxX, maxY } = boxOfRegion(regionOf(window))
    const record: RegionExport = {
      ...window,
      min: { x: minX, y: minY },
      max: { x: maxX, y: maxY },
      fileType: 'pdfRegion',
      fileName,
      template: region.size,
    }
    this.editor.events?.downloadPdfDwgDxfEvent.dispatch(record)
  }
}
