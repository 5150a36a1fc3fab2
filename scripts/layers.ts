/** Which folder may import which. `layers.test.ts` beside this file holds the program to it; tests may import anything. */

/** A folder, and the folders that it may import. What those may import, it may import too. */
export const layers: Record<string, string[]> = {
  'src/common': [],
  'src/geometry': ['src/common'],

  'src/database/core': ['src/geometry'],
  'src/database/entities': ['src/database/core'],
  'src/database/wire': ['src/database/entities'],
  'src/database/api': ['src/database/wire'],
  'src/database/commit/records': ['src/database/api'],
  'src/database/commit/transaction': ['src/database/commit/records'],
  'src/database/commit/history': ['src/database/commit/transaction'],
  'src/database/commit/sending': ['src/database/commit/history'],
  'src/database/commit': ['src/database/commit/sending'],
  'src/database/styles': ['src/database/commit'],
  'src/database/layers': ['src/database/commit'],
  'src/database/library': ['src/database/commit'],

  'src/render': ['src/database/commit'],
  'src/editor': ['src/render', 'src/database/layers', 'src/database/styles', 'src/database/library'],
  'src/commands': ['src/editor'],
  'src/ui': ['src/commands'],

  'src/plugins/shared': ['src/ui'],
  'src/plugins/arch': ['src/plugins/shared'],
  'src/plugins/wsd': ['src/plugins/arch'],
  'src/plugins/hvac': ['src/plugins/arch'],
  'src/plugins/electrical': ['src/plugins/arch'],
  'src/plugins/structure': ['src/plugins/arch'],

  'src/viewer3d/brep': ['src/common'],
  'src/viewer3d/recognition': ['src/viewer3d/brep'],
  'src/viewer3d/model': ['src/viewer3d/brep'],
  'src/viewer3d/viewer': ['src/viewer3d/model'],
  'src/viewer3d/tools': ['src/viewer3d/viewer', 'src/viewer3d/recognition'],

  'src/shell': ['src/common'],

  'src/forPlugins': ['src/plugins/hvac'],

  'src/pages': ['src'],
  // The files named here bring only common/ along.
  'src/pages/viewer3d': [
    'src/common',
    'src/viewer3d',
    'src/ui/kit',
    'src/database/api/httpClient.ts',
    'src/database/api/errors.ts',
    'src/database/api/socketClient.ts',
    'src/pages/editor/session.ts',
  ],
  'src/pages/shell': ['src/common', 'src/shell', 'src/ui/kit'],

  server: ['src/common'],
}

/** Packages that a folder does without. */
export const withoutPackages: Record<string, string[]> = {
  'src/viewer3d': ['react', 'react-dom', 'antd', '@ant-design/icons'],
}

/** Only callers from outside use what is here. */
export const forOthers = 'src/forPlugins'
