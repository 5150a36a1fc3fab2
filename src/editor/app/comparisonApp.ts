import type { VelmoraApp } from './velmoraApp.ts'
import { VersionView } from './versionView.ts'

/** Compares states of the open drawing, and of the drawings that it refers to. */
export class ComparisonApp {
  readonly versions: VersionView

  constructor(app: VelmoraApp) {
    this.versions = new VersionView(app)
  }
}

/** There is one for the page, from the moment that somebody asks for it. */
export const comparisonOf = (app: VelmoraApp): ComparisonApp => (app.comparison ??= new ComparisonApp(app))
