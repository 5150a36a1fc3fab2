/** Fetches pictures. Whoever asks for one that is on its way waits for the same. */
export class SourceLoader {
  private readonly pending = new Map<string, Promise<HTMLImageElement | undefined>>()

  /** Nothing comes of what can't be had. */
  loaderSource(sourceId: string, sourceHref: string): Promise<HTMLImageElement | undefined> {
    const known = this.pending.get(sourceId)
    if (known) return known
    const image = new Image()
    image.crossOrigin = 'anonymous'
    image.src = sourceHref
    const picture = image
      .decode()
      .then(
        () => image,
        () => undefined,
      )
      .finally(() => this.pending.delete(sourceId))
    this.pending.set(sourceId, picture)
    return picture
  }
}
