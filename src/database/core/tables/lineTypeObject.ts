/*
 * Holds a line type as a list of dashes and texts, and hands the record to the drawing's line
 * types whenever it is created or updated.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { RefIdType } from '../objects/enums.ts'
import { DbObject } from '../objects/object.ts'
import type { ObjectAttrs } from '../objects/record.ts'
import type { ShapeItem } from '../objects/renderer.ts'

export interface LineTypeAttrs extends ObjectAttrs {
  name: string
  patternLength: number
  shapeItems: ShapeItem[]
}

/** A line type that the drawing brings along. */
export class DbLineType extends DbObject<LineTypeAttrs> {
  static override readonly typeName = ObjectNameEnum.LineType
  static override readonly drawingAttributeName = 'lineTypes'
  static override readonly refs = [{ path: 'shapeItems[].styleId', type: RefIdType.TextStyle }]

  override beforeSetAttrs(record: LineTypeAttrs): LineTypeAttrs {
    super.beforeSetAttrs(record)
    // Anything but a list counts as no items. `fontSize` is left out because it is derived from
    // the text style when the line type is prepared for drawing.
    const items = Array.isArray(record.shapeItems) ? record.shapeItems : []
    record.shapeItems = items.map(({ fontSize: _fontSize, ...item }) => item)
    return record
  }

  override onCreate(attrs?: LineTypeAttrs): void {
    this.reset(attrs)
    // Passes the record as it stands after the reset, since the argument may be absent.
    this._drawing.loadLineTypes(this.attrs)
  }

  override onUpdate(attrs?: LineTypeAttrs): void {
    this.onCreate(attrs)
  }
}
