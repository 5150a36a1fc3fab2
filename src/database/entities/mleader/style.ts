/*
 * Keeps the look of multileaders as named styles of a drawing, divided into format, structure and
 * content. Attributes first pass through beforeSetAttrs, which completes them with leaderDefaults,
 * and the getters then hand out the parts as they stand. Creating, updating and destroying a style
 * first bring its attributes or the drawing's list mLeaderStyles up to date and only then dispatch
 * onMleaderStyleUpdate, so listeners find the new state. A multileader describes its own
 * deviations with the same three parts.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { objectReplaceForRead } from '#common/objects.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import { LINE_TYPE } from '#database/core/tables/lineTypes.ts'
import { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { RefPath } from '#database/core/references/refs.ts'

/** Where a level landing meets the text. */
export const HorizontalAttachType = {
  TOP_OF_THE_FIRST_ROW: 0,
  MIDDLE_OF_THE_FIRST_ROW: 1,
  BOTTOM_OF_THE_FIRST_ROW: 2,
  UNDERLINE_THE_FIRST_LINE: 3,
  IN_THE_MIDDLE_OF_TEXT: 4,
  THE_MIDDLE_OF_THE_LAST_ROW: 5,
  THE_BOTTOM_OF_THE_LAST_LINE: 6,
  UNDERLINE_THE_LAST_LINE: 7,
  UNDERLINE_ALL_TEXT: 8,
} as const
/**
 * The union of the numbers 0 to 8, taken from the object above, so a new entry there widens this
 * type by itself.
 */
export type HorizontalAttachType = (typeof HorizontalAttachType)[keyof typeof HorizontalAttachType]

export const LeaderType = { none: 0, line: 1, spline: 2 } as const
export type LeaderType = (typeof LeaderType)[keyof typeof LeaderType]

export interface LeaderFormat {
  leaderType: LeaderType
  leaderLineColor?: string
  leaderLineType?: string
  leaderLineWeight?: number
  arrowType?: string
  arrowSize?: number
}

export interface LeaderStructure {
  /** Of the landing, the level line between a leader and its text. */
  landingGap?: number | null
  /** Left and right, of a text with leaders on both sides. */
  landingGaps?: [number, number]
  enableDogleg?: boolean
  maxLeaderSegmentsPoints?: number
  /** By which all sizes are multiplied. */
  scale?: number
}

export interface LeaderContent {
  /** 0 beside the text, 1 above and below it. */
  textAttachmentDirection?: 0 | 1
  leftConnectAttachment?: HorizontalAttachType
  rightConnectAttachment?: HorizontalAttachType
  /** Between the landing and the text. */
  landingGap?: number
  textHeight?: number
  fontFamily?: string
  textStyleId?: string
  textColor?: string
}

export interface LeaderInfo {
  leaderFormat: LeaderFormat
  leaderStructure: LeaderStructure
  leaderContent: LeaderContent
}
/**
 * Lets a field be absent or null, two ways for a multileader to leave a value to its style.
 */
type Nullable<T> = { [K in keyof T]?: T[K] | null }
/** What a multileader sets itself; nothing there hides a value of its style. */
export type LeaderOverrides = { [K in keyof LeaderInfo]?: Nullable<LeaderInfo[K]> | null }

/**
 * Two values are called landingGap: 5 in leaderStructure belongs to the landing itself, 1 in
 * leaderContent is the space between landing and text.
 */
export const leaderDefaults: LeaderInfo = {
  leaderFormat: {
    leaderType: LeaderType.line,
    leaderLineColor: DEFAULT_COLOR.byBlock,
    leaderLineType: LINE_TYPE.byBlock,
    leaderLineWeight: -2,
    arrowType: 'closedFilled',
    arrowSize: 2.5,
  },
  leaderStructure: { landingGap: 5, enableDogleg: true, maxLeaderSegmentsPoints: 2, scale: 1 },
  leaderContent: {
    textAttachmentDirection: 0,
    leftConnectAttachment: HorizontalAttachType.MIDDLE_OF_THE_FIRST_ROW,
    rightConnectAttachment: HorizontalAttachType.MIDDLE_OF_THE_FIRST_ROW,
    landingGap: 1,
    textHeight: 3.5,
    textColor: DEFAULT_COLOR.byBlock,
  },
}

export interface MLeaderStyleAttrs extends ObjectAttrs {
  name: string
  standard?: boolean
  current?: boolean
  /**
   * Required by the type, yet beforeSetAttrs also copes with attributes that lack it.
   */
  leaderInfo: LeaderInfo
}

/** The named look of multileaders. */
export class DbMLeaderStyle extends DbObject<MLeaderStyleAttrs> {
  static override readonly typeName: string = ObjectNameEnum.MLeaderStyle
  static override readonly drawingAttributeName: string = 'mLeaderStyles'
  /**
   * The path follows the nesting of LeaderInfo as plain text, so moving or renaming textStyleId
   * means changing it here as well.
   */
  static override readonly refs: readonly RefPath[] = [
    { path: 'leaderInfo.leaderContent.textStyleId', type: RefIdType.TextStyle },
  ]

  /** A style that says nothing yet is made for the scale at which the drawing is printed. */
  override beforeSetAttrs(record: MLeaderStyleAttrs): MLeaderStyleAttrs {
    const filled = super.beforeSetAttrs(record)
    // Without a drawing, or without a ratio in it, the scale is 1. With a ratio of 50, a style
    // lacking leaderInfo gets scale 50; one that brings its leaderInfo doesn't take the ratio.
    const scale = this._drawing?.systemVariable.drawingRatio ?? 1
    const { leaderStructure } = leaderDefaults
    // In the second case only leaderStructure is a new object. The format and content parts are
    // those of leaderDefaults itself, so changing them in place would change the defaults for
    // other styles too.
    filled.leaderInfo = filled.leaderInfo
      ? objectReplaceForRead(leaderDefaults, filled.leaderInfo)
      : { ...leaderDefaults, leaderStructure: { ...leaderStructure, scale } }
    return filled
  }

  getMLeaderAllInfo(): LeaderInfo {
    // Gives the object held in the attributes, not a copy; the three getters below do the same
    // with its parts.
    return this.attrs.leaderInfo
  }
  getMLeaderFormat(): LeaderFormat {
    return this.attrs.leaderInfo.leaderFormat
  }
  getMLeaderStruct(): LeaderStructure {
    return this.attrs.leaderInfo.leaderStructure
  }
  getMLeaderContent(): LeaderContent {
    return this.attrs.leaderInfo.leaderContent
  }
  /** What answers for the style; a style answers itself. */
  getCurrMLeaderInfo(): this {
    return this
  }

  private announce(): void {
    this._drawing.events.onMleaderStyleUpdate.dispatch()
  }
  override onCreate(attrs?: MLeaderStyleAttrs): void {
    this.reset(attrs)
    const { mLeaderStyles } = this._drawing
    // A style already in the list isn't entered twice when it is created again.
    if (!mLeaderStyles.includes(this)) mLeaderStyles.push(this)
    this.announce()
  }
  override onUpdate(attrs?: MLeaderStyleAttrs): void {
    // The attributes are replaced first, since updateMLeaderStyle and the listeners are to work
    // with the new ones.
    this.reset(attrs)
    this._drawing.updateMLeaderStyle(this)
    this.announce()
  }
  override onDestroy(noRender?: boolean): void {
    super.onDestroy(noRender)
    // Removal is by identity, not by name, and puts a new array in place. An array fetched earlier
    // still contains the style, so read mLeaderStyles afresh.
    this._drawing.mLeaderStyles = this._drawing.mLeaderStyles.filter((style) => style !== this)
    this.announce()
  }
}

export const isDbMLeaderStyle = (object: unknown): object is DbMLeaderStyle => object instanceof DbMLeaderStyle
