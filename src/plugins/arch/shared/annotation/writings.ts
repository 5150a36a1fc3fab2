import type { TextPlace } from '#plugins/shared/leaders/textPlaces.ts'
import { ArchType } from '../names.ts'
import type { ArchTextProps } from '../texts/layout.ts'

/** What an annotation writes and how its record says so. The children that show it follow from these lines. */
export interface Writing<A = any> {
  /** The attribute that holds the text. */
  content: string
  /** Attributes with a height, style and colour of its own; otherwise those of the whole annotation. */
  fontSize?: string
  textStyleId?: string
  color?: string
  /** Breaks its lines. */
  isMulti?: boolean
  /** What stands there when it isn't the attribute as it is, and the way back from what was typed. */
  show?(attrs: A): string
  read?(text: string, attrs: A): Partial<A>
}

export const TEXT_COLOR = 'textColor'

export type ArchTextRecord = Pick<TextPlace, 'position' | 'rotate'> & {
  typeName: string
  customType: string
  customedProps: ArchTextProps
  color: string
  sx: 1
  sy: 1
  sz: 1
  annos: never[]
}

/** The record of an architecture text, for a command, an annotation or the content of a block. */
export function archTextRecord(
  { color = '7', isMulti = false, ...props }: Partial<ArchTextProps> & { isMulti?: boolean; [key: string]: unknown },
  { position, rotate, alignment = 'middle', verticalMode = 2 }: TextPlace,
): ArchTextRecord {
  const customType = isMulti ? ArchType.ARCH_MULTILINE_TEXT : ArchType.ARCH_TEXT
  return {
    typeName: customType,
    customType,
    position,
    rotate,
    sx: 1,
    sy: 1,
    sz: 1,
    annos: [],
    color,
    customedProps: {
      content: '',
      fontSize: 3.5,
      drawingRatio: 100,
      ...props,
      alignment,
      verticalMode,
      position: { x: 0, y: 0 },
      rotate: 0,
    },
  }
}
