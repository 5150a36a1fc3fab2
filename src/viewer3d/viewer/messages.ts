import type { Texts } from '#common/feature.ts'

/** What the viewer itself has to say. Tools bring their own texts. */
export const viewerMessages: Record<string, Texts> = {
  'viewer3d.cube.front': { en: 'front', cn: '前', tw: '前', ru: 'спереди' },
  'viewer3d.cube.back': { en: 'back', cn: '后', tw: '後', ru: 'сзади' },
  'viewer3d.cube.left': { en: 'left', cn: '左', tw: '左', ru: 'слева' },
  'viewer3d.cube.right': { en: 'right', cn: '右', tw: '右', ru: 'справа' },
  'viewer3d.cube.top': { en: 'top', cn: '上', tw: '上', ru: 'сверху' },
  'viewer3d.cube.bottom': { en: 'bottom', cn: '下', tw: '下', ru: 'снизу' },
  'viewer3d.damaged': {
    en: 'This file is damaged and cannot be shown.',
    cn: '此文件已损坏，无法显示。',
    tw: '此檔案已損壞，無法顯示。',
    ru: 'Файл повреждён, его нельзя показать.',
  },
  'viewer3d.empty': {
    en: 'There is nothing to see in this model.',
    cn: '此模型中没有可显示的内容。',
    tw: '此模型中沒有可顯示的內容。',
    ru: 'В этой модели нечего показать.',
  },
  'viewer3d.notLoaded': {
    en: 'The model could not be loaded.',
    cn: '无法加载模型。',
    tw: '無法載入模型。',
    ru: 'Не удалось загрузить модель.',
  },
  'viewer3d.noFaces': {
    en: 'Files such as GLB, OBJ and STL consist of triangles. They have no edges and faces that could be measured or chosen.',
    cn: 'GLB、OBJ、STL 等文件由三角形组成，没有可供测量或选择的边和面。',
    tw: 'GLB、OBJ、STL 等檔案由三角形組成，沒有可供測量或選擇的邊和面。',
    ru: 'Файлы GLB, OBJ и STL состоят из треугольников: в них нет рёбер и граней, которые можно измерить или выбрать.',
  },
  'viewer3d.coarse': {
    en: 'The server does not answer. Some of the model is missing or coarse until it does.',
    cn: '服务器无响应。在恢复之前，模型的部分内容缺失或较粗略。',
    tw: '伺服器無回應。在恢復之前，模型的部分內容缺失或較粗略。',
    ru: 'Сервер не отвечает. Пока часть модели отсутствует или показана грубо.',
  },
  'viewer3d.noAnswer': {
    en: 'The server sends nothing any more. Load the page again.',
    cn: '服务器不再发送数据。请重新加载页面。',
    tw: '伺服器不再傳送資料。請重新載入頁面。',
    ru: 'Сервер больше ничего не присылает. Обновите страницу.',
  },
  'viewer3d.noWebGL': {
    en: 'This browser shows no 3D graphics. Switch WebGL on, or use another one.',
    cn: '此浏览器无法显示三维图形。请启用 WebGL 或改用其他浏览器。',
    tw: '此瀏覽器無法顯示三維圖形。請啟用 WebGL 或改用其他瀏覽器。',
    ru: 'Браузер не показывает трёхмерную графику. Включите WebGL или возьмите другой.',
  },
}
