/*
 * Places a library symbol in the drawing as an entity whose child fields act as its texts. Grips,
 * drags and repositioning find a text by its index in the list of those fields, while property
 * access finds it by name and falls back to the block's own properties. An edit goes to the text
 * itself, after which the device clears its caches. Wires use the device's geometry without its
 * texts.
 */
import { removeUnits } from '#common/numbers/linearUnits.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { bboxToPoints } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, midPoint, transform } from '#geometry/base/vec.ts'
import { type BlockEntityAttrs, DbBaseBlockEntity } from '../block/blockEntity.ts'
import { isField } from '../block/content.ts'
import { angleItem } from '../base/propertyRows.ts'
import { GeoText } from '../text/readableAngle.ts'

export interface DeviceProps {
  tag: string
  name: string
  deviceType: string
}

export interface DeviceAttrs extends BlockEntityAttrs {
  customedProps: DeviceProps & Record<string, any>
}

/** Where a text stands in the symbol, and how large it is there. */
export interface TextOffset extends Point {
  /**
   * Passes through `removeUnits`; when absent, the text's present size is used.
   */
  fontSize?: number | string
  /**
   * Added to the rotation of the device, so it is relative to the symbol; absent counts as 0.
   */
  direction?: number
}

/** An electrical device: a library symbol with texts of its own, to which wires lead. */
export class DbDevice extends DbBaseBlockEntity<DeviceAttrs> {
  static override readonly typeName: string = ObjectNameEnum.Device
  static override readonly drawingAttributeName: string = 'devices'

  override beforeSetAttrs(record: DeviceAttrs): DeviceAttrs {
    const filled = super.beforeSetAttrs(record)
    const symbol = this._drawing.getSymbol(filled.symbolId)?.attrs
    filled.customType ??= 'device'
    // Emptied on each pass, so a list brought along in the record is dropped.
    filled.annos = []
    const described: DeviceProps = { tag: '', name: symbol?.description ?? '', deviceType: symbol?.type ?? '' }
    // Later spreads win: the symbol only fills gaps. With a description 'Pump' and a record
    // holding just the tag 'P1', the result has tag 'P1' and name 'Pump'.
    filled.customedProps = { ...described, ...filled.customedProps }
    return filled
  }

  annotations(): DbEntity[] {
    return this.childEntities().filter(isField)
  }

  // ----- wires -----

  /** Where the line from `start` meets the device: with 1 nearest to the start, otherwise nearest to the end. */
  getMeetPoints(start: Point, end: Point, option?: number): Point | undefined {
    const wire = this._drawing.createTempEntity(ObjectNameEnum.Line, { x1: start.x, y1: start.y, x2: end.x, y2: end.y })
    // Texts are left out so that a wire doesn't end at a label. Without a crossing the result is
    // undefined; with a single one both options give the same point.
    const points = this.shown()
      .filter((entity) => !isField(entity))
      .flatMap((entity) => entity.intersectWith(wire))
      .sort((a, b) => distance(a, start) - distance(b, start))
    return option === 1 ? points[0] : points.at(-1)
  }

  /** The places at which wires begin and end: the ports of the symbol, else the middles of its sides. */
  getTightPoints(): Point[] {
    const matrix = this.getTransformMatrix()
    const { definition } = this
    if (!definition) return []
    // A port is either a bare point or an object that holds one under `position`.
    const ports = (definition.attrs as { ports?: (Point | { position: Point })[] }).ports
    if (ports?.length) return ports.map((port) => transform('position' in port ? port.position : port, matrix))
    const corners = bboxToPoints(definition.bbox())
    // The remainder closes the ring: corner 3 is paired with corner 0. Middles are taken before
    // the transform, so they stay on the sides of a turned symbol.
    return corners.map((corner, i) => transform(midPoint(corner, corners[(i + 1) % 4]), matrix))
  }

  // ----- texts -----

  override getGripPoints(): GripPoint[] {
    const texts = this.annotations().filter((text) => text.display)
    return [this.attrs, ...texts.map(({ attrs }) => attrs)].map(({ position: { x, y } }) => ({ x, y }))
  }

  override moveGripPointsAt(index: number, { x, y }: Point): void {
    if (index === 0) {
      super.moveGripPointsAt(0, { x, y })
      return
    }
    // Must filter as getGripPoints does. If the first text is hidden and the second shown, grip 1
    // is the second.
    const text = this.annotations().filter((child) => child.display)[index - 1]
    text?.replaceAttrs({ ...text.attrs, position: { x, y } })
    this.clearCaches()
  }

  /** Puts the texts where they stand in the symbol. They stay readable unless `isInvert` is false. */
  updateAnos(positions: readonly TextOffset[], isInvert = true): void {
    const { rotate, sx } = this.attrs
    const matrix = this.getTransformMatrix()
    const twist = (this._drawing.getCurrentViewPort().attrs.twistAngle as number | undefined) ?? 0
    const upright = isInvert ? GeoText.handleReversal : GeoText.handleReversalWithoutInvert
    // Here hidden texts count too, unlike for the grips: position i belongs to text i of the
    // unfiltered list, and a text without a position is left alone.
    this.annotations().forEach((text, i) => {
      const offset = positions[i]
      if (!offset) return
      // A size that is no finite number adds nothing to the attributes below, so the old one
      // stays. A size of 3.5 with `sx` 2 becomes 7.
      const size = removeUnits(offset.fontSize ?? text.attrs.fontSize)
      text.replaceAttrs({
        ...text.attrs,
        position: transform(offset, matrix),
        direction: upright((offset.direction ?? 0) + rotate, twist),
        ...(Number.isFinite(size) && { fontSize: Math.round(size * sx) }),
      })
    })
    this.clearCaches()
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    return [
      ...super.getProperty(),
      {
        groupIntlId: 'noun.propertiesPanel',
        items: this.annotations().map(({ attrs: { name } }) => ({ name, intlId: name, kind: 'text' })),
      },
      { groupIntlId: 'noun.property.other', items: [angleItem('rotate', 'word.turn')] },
    ]
  }

  private textNamed(name: string): DbEntity | undefined {
    return this.annotations().find(({ attrs }) => attrs.name === name)
  }

  /**
   * A text hides a device property of the same key; without a text or its format the base class
   * answers.
   */
  override getPropertyByKey(key: string): unknown {
    return this.textNamed(key)?.attrs.format ?? super.getPropertyByKey(key)
  }

  override setProperty(key: string, value: unknown): void {
    const text = this.textNamed(key)
    if (!text) {
      super.setProperty(key, value)
      return
    }
    text.replaceAttrs({ ...text.attrs, format: String(value) })
    this.clearCaches()
  }
}

export const isDbDevice = (object: unknown): object is DbDevice => object instanceof DbDevice
