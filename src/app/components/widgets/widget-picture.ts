import type { WidgetImage } from '#domain/page/widget';

/** The widest screen, in pixels, for which the smaller copy is sharp enough. */
const widestPhone = 786;

/** Empty when there is no picture. */
export const widgetPicture = ({ mob = '', org = '' }: Partial<WidgetImage> = {}, screenWidth = 0): string =>
  screenWidth > widestPhone ? org || mob : mob || org;
