import { disciplineNamed } from '#common/disciplines.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { Major } from '#database/library/symbolLibrary.ts'

/** The library of the discipline that started a command. */
export const majorOf = (subType = ''): Major =>
  disciplineNamed(subType)?.library ?? (Object.hasOwn(Major, subType) ? (subType as Major) : Major.arch)

/** What the electrical trade tells apart. Folders of its library and devices in a drawing are called so. */
export const electricGroups = {
  强电系统: ['灯具', '应急灯具', '开关', '插座', '动力', '箱柜'],
  弱电系统: ['消防', '广播', '电话', '通信', '安防', '电视', '楼控'],
}
export const OTHER_DEVICES = '其他'

/** Of disciplines whose commands ask what a device is. */
export const deviceTypes: Partial<Record<Major, readonly string[]>> = {
  electric: [...Object.values(electricGroups).flat(), OTHER_DEVICES],
}

export interface DeviceKind {
  /** As it is stored; `shownName` translates it. */
  name: string
  /** Of one's own library, where its panels look for it. Without one the user chooses. */
  folder?: string
  /** Brings it to the size in which such symbols are kept. What it answers besides stands in the record. */
  make?(shapes: readonly DbEntity[]): { shapes: DbEntity[]; [attribute: string]: unknown }
  /** Others are joined to it at places that its maker names. Only without `make`, which would move them. */
  hasConnections?: boolean
}
