import { DbStandpipe } from '#plugins/shared/standpipe/standpipe.ts'
import { CustomTypeEnum } from '../../names.ts'

/** A standpipe for water. */
export class DbWsdStandpipe extends DbStandpipe {
  static override readonly typeName: string = CustomTypeEnum.WSD_STANDPIPE
}

export const isWsdStandpipe = (object: unknown): object is DbWsdStandpipe => object instanceof DbWsdStandpipe
