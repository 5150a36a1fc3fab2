export { CreateFloorCmd as default } from './createGroupCmd.ts'
