import type { WidgetImage } from './widget.ts';

/** The widest screen for which the mobile-sized image is sharp enough. */
const MAX_MOBILE_WIDTH_PX = 786;

/** Returns the URL of the image size that suits the screen, or '' if there is no image. */
export const widgetImageUrl = ({ mob = '', org = '' }: Partial<WidgetImage> = {}, screenWidth = 0): string =>
  screenWidth > MAX_MOBILE_WIDTH_PX ? org || mob : mob || org;
