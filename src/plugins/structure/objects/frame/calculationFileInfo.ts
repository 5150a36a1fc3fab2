/*
 * Draws a rectangle around imported calculation drawings and stores on it what it encloses.
 * createBorder widens the given box, joins its corners into a closed outline and queues the object
 * with its info rows and size. The ids of the enclosed entities and the import parameters aren't
 * set there; updateEntitiesIds writes them on the existing object. All of this extra data lives
 * under customedProps, beside the plain polyline attributes, and the property list reads the rows
 * back from there.
 */
import type { LayerValues } from '#database/layers/layers.ts'
import type { DbChangeSet } from '#database/commit/transaction/changeSet.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { DbPolyline, type PolylineAttrs } from '#database/entities/polyline/polyline.ts'
import { bboxToPoints, expandBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox } from '#geometry/base/types.ts'
import { StructureObjectNameEnum } from '../../names.ts'
import type { CalcFileInfoRow, CalculationFileImportParams } from './params.ts'

export interface FrameProps {
  hoverInfo?: CalcFileInfoRow[]
  /** Everything that was brought in with it. */
  entitiesIds?: string[]
  params?: CalculationFileImportParams
  /** As it was made: width and height. */
  size?: [number, number]
}

type FrameAttrs = PolylineAttrs & { customType?: string; customedProps?: PolylineAttrs['customedProps'] & FrameProps }

/** Frames are known by their layer. */
export const BOOK_LAYER: LayerValues = { name: 'VCS_book', color: '6', lineType: 'Continuous' }

/** The frame around calculation drawings. It knows its content and where that comes from. */
export class DbCalculationFileInfo extends DbPolyline {
  static override readonly typeName: string = StructureObjectNameEnum.FILE_INFO
  /**
   * The path is added to those of the polyline, so the ids in entitiesIds are handled as
   * references and not as plain strings.
   */
  static override readonly refs: readonly RefPath[] = [
    ...DbPolyline.refs,
    { path: 'customedProps.entitiesIds[]', lone: 'drop' },
  ]

  override beforeSetAttrs(record: FrameAttrs): FrameAttrs {
    // customType comes after the spread, so it wins over any value the record brings.
    return { ...super.beforeSetAttrs(record), customType: DbCalculationFileInfo.typeName }
  }

  get customedProps(): FrameProps {
    // Without stored data this is a new empty object, so writing into it changes nothing on the
    // frame.
    return (this.attrs as FrameAttrs).customedProps ?? {}
  }

  /** Without parameters those that it has stay. */
  updateEntitiesIds(entitiesIds: readonly string[], params?: CalculationFileImportParams): void {
    // The ids replace the old list, while hoverInfo and size stay. Spreading an undefined params
    // adds no key, so the stored one isn't overwritten.
    const customedProps = { ...this.customedProps, entitiesIds: [...entitiesIds], ...(params && { params }) }
    this.replaceAttrs({ ...this.attrs, customedProps } as PolylineAttrs)
  }

  override getProperty(): PropertyGroup[] {
    const { hoverInfo = [] } = this.customedProps
    // The index is part of the path: the first row becomes customedProps.hoverInfo.0.value.
    const items = hoverInfo.map(({ key }, i) => ({
      name: `customedProps.hoverInfo.${i}.value`,
      intlId: 'structure.calculationFile.row',
      intlParams: { label: key },
      kind: 'string' as const,
      disabled: true,
    }))
    return [...super.getProperty(), ...(items.length ? [{ groupIntlId: 'kind.fileInfo', items }] : [])]
  }
}

export const isFrame = (entity: unknown): entity is DbCalculationFileInfo => entity instanceof DbCalculationFileInfo

/** Queues a frame around the box. */
export function createBorder(
  bbox: Bbox,
  transaction: Pick<DbChangeSet, 'newEntity'> & { drawing: { id?: string } },
  { params }: { params: Pick<CalculationFileImportParams, 'outsideOffestDis' | 'settingColorVal'> },
  layerId: string | undefined,
  hoverInfo: CalcFileInfoRow[],
): DbCalculationFileInfo {
  const box = expandBbox(bbox, params.outsideOffestDis)
  const corners = bboxToPoints(box)
  // The modulo closes the outline: corner 3 ends at (3 + 1) % 4 = 0. The stored size is that of
  // the widened box, not of the content.
  return transaction.newEntity(DbCalculationFileInfo.typeName, {
    parent_id: transaction.drawing.id,
    ...{ color: params.settingColorVal || 'ByLayer', lineType: 'ByLayer', lineWeight: -1 },
    dataArray: corners.map((startPoint, i) => ({
      ...{ type: 'line', startPoint, endPoint: corners[(i + 1) % 4] },
      ...{ startWidth: 0, endWidth: 0 },
    })),
    customedProps: { hoverInfo, size: [box.maxX - box.minX, box.maxY - box.minY] },
    layerId,
  }) as DbCalculationFileInfo
}
