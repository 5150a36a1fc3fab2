/*
 * Supplies the warning that modelCmd gives on a sheet itself, where {cmd} is filled with the
 * command's translated name.
 */
import { feature } from '#common/feature.ts'

export default feature({
  messages: {
    'tips.modelOnly': {
      en: '{cmd}: what this draws has its size in the building. Open the model, or double-click a viewport.',
      cn: '{cmd}：此对象按建筑实际尺寸绘制。请切换到模型空间，或双击视口。',
      tw: '{cmd}：此物件按建築實際尺寸繪製。請切換到模型空間，或按兩下視埠。',
      ru: '{cmd}: размеры этого объекта заданы в здании. Перейдите в модель или дважды щёлкните видовой экран.',
    },
  },
})
