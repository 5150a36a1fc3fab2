/** Type names of the objects of a water drawing. They are stored, so they stay as they are. */
export const WaterType = {
  Nozzle: 'nozzle',
  BrokenPipeSymbol: 'brokenPipeSymbol',
  DbPipeDiameterDimension: 'pipeDiameterDimension',
  PIPE_LENGTH_DIMENSION: 'pipeLengthDimension',
  WATER_PIPE: 'waterPipe',
  Device: 'wsdDevice',
  SINGLE_LINE_TEXT: 'singleLineText',
  LAYOUT_WELL: 'layoutWell',
  EXTINGUISHER: 'extinguisher',
  PLATTACHMENTS: 'PLattachments',
  RAINWATER_INLET: 'RainwaterInlet',
  WELL_DIM: 'wellDim',
  SYSTEM_VALVE: 'systemValve',
  BASE_WSD_VALVE: 'baseWsdValve',
  WSD_STANDPIPE: 'wsdStandpipe',
  JLATTACHMENTS: 'JLattachments',
  FIRE_HYDRANT: 'fireHydrant',
  OUTDOOR_FIRE_HYDRANT: 'outdoorFireHydrant',
  PIPE_BEND: 'pipeBend',
  WSD_PIPELINE_SETTING: 'wsdPipelineSetting',
  POOL: 'pool',
} as const
/** The name by which callers from outside know it. */
export { WaterType as CustomTypeEnum }
