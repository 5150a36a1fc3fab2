/** What a placement jig is doing with its object; its tips follow it. */
export const CmdGeoOperateTypes = {
  Rotate: 'Rotate',
  TurnLeftOrRight: 'TurnLeftOrRight',
  TurnUpOrDown: 'TurnUpOrDown',
  ChangeAngleStageOne: 'ChangeAngleStageOne',
  ChangeAngleStageTwo: 'ChangeAngleStageTwo',
  ChangeBasePointStageOne: 'ChangeBasePointStageOne',
  ChangeBasePointStageTwo: 'ChangeBasePointStageTwo',
  MLeaderDrawRule: 'MLeaderDrawRule',
} as const
export type CmdGeoOperateTypes = keyof typeof CmdGeoOperateTypes
