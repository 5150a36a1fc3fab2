export { CreateSuiteCmd as default } from './createGroupCmd.ts'
