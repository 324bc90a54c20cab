declare namespace PDFKit.Mixins {
  interface PDFFont {
    /** The published types lack fonts that fontkit has opened. */
    font(source: string | import('fontkit').Font, size?: number): this;
  }
}
