import { feature } from '#common/feature.ts'
import { symbolNames } from './symbolNames.ts'

export default feature({ messages: symbolNames })
