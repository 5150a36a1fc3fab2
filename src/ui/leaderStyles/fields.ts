/*
 * Describes how each value of a multileader style is edited and turns one group of them into
 * fields for a form. leaderControls holds the fixed part, a control for each property;
 * leaderFields adds the current value, the message key and whether the field can be used now. The
 * order of the properties is the order of the fields.
 */
import { readPath } from '#database/core/objects/properties.ts'
import { arrowOptions } from '#database/entities/dimension/properties.ts'
import { HorizontalAttachType, type LeaderInfo, LeaderType } from '#database/entities/mleader/style.ts'
import type { StyleControl, StyleField } from '../styles/StyleFields.tsx'

const oneOf = (family: string, values: readonly number[]): StyleControl =>
  values.map((value) => ({ value, message: `leaderStyle.${family}.${value}` }))

const size: StyleControl = { min: 0 }
/**
 * Zero is out of range here, unlike for `size`: text height and overall scale have to stay above
 * it.
 */
const factor: StyleControl = { min: 1e-6 }
const attachment = oneOf('attach', Object.values(HorizontalAttachType))

/** What each part of a leader's look is set with, in the order in which it is shown. */
export const leaderControls: { readonly [K in keyof LeaderInfo]: Readonly<Record<string, StyleControl>> } = {
  leaderFormat: {
    leaderType: oneOf('type', Object.values(LeaderType)),
    leaderLineColor: 'color',
    leaderLineType: 'lineType',
    leaderLineWeight: 'lineWeight',
    arrowType: arrowOptions.map(({ value, labelIntlId }) => ({ value, message: labelIntlId })),
    arrowSize: size,
  },
  leaderStructure: {
    enableDogleg: 'switch',
    landingGap: size,
    // With an arrow and an end.
    maxLeaderSegmentsPoints: { min: 2, isWhole: true },
    scale: factor,
  },
  leaderContent: {
    textStyleId: 'textStyle',
    textHeight: factor,
    textColor: 'color',
    landingGap: size,
    textAttachmentDirection: oneOf('side', [0, 1]),
    leftConnectAttachment: attachment,
    rightConnectAttachment: attachment,
  },
}

export function leaderFields(group: keyof LeaderInfo, info: LeaderInfo): StyleField[] {
  const isAbove = info.leaderContent.textAttachmentDirection === 1
  // landingGap occurs in two groups, so the group is tested too: without a landing its length is
  // idle, while the gap beside the text stays open. Direction 1 idles both side attachments.
  const isIdle = (name: string) =>
    (name.endsWith('ConnectAttachment') && isAbove) ||
    (group === 'leaderStructure' && name === 'landingGap' && !info.leaderStructure.enableDogleg)
  return Object.entries(leaderControls[group]).map(([name, control]) => {
    const path = `${group}.${name}`
    return { name: path, message: `leaderStyle.${path}`, control, value: readPath(info, path), disabled: isIdle(name) }
  })
}
