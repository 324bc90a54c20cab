import { TOWN_SIDE_BLOCKS, TOWN_ZOOM, type Point } from './town.ts';
import {
  areaLabels,
  bridges,
  lakes,
  lanes,
  mainStreets,
  parks,
  sideStreets,
  type Shape,
} from './town-shapes.ts';

const TILE_SIZE_PX = 256;
/** How far a label or a road's stroke can extend beyond the bounding box of its shape. */
const TILE_MARGIN_PX = 60;

/**
 * Renders one tile of the town map as SVG, using the standard XYZ tile numbering. Below the town's zoom level the
 * tile is plain land.
 */
export function renderTownTile(zoom: number, column: number, row: number): string {
  const drawing = zoom < TOWN_ZOOM ? '' : drawTown(zoom, column, row);
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${TILE_SIZE_PX}" height="${TILE_SIZE_PX}">
<rect width="${TILE_SIZE_PX}" height="${TILE_SIZE_PX}" fill="#f1efea"/>${drawing}
</svg>`;
}

function drawTown(zoom: number, column: number, row: number): string {
  const tilesPerTownSide = 2 ** (zoom - TOWN_ZOOM);
  const pixelsPerBlock = (TILE_SIZE_PX * tilesPerTownSide) / TOWN_SIDE_BLOCKS;
  const [left, top] = [(column % tilesPerTownSide) * TILE_SIZE_PX, (row % tilesPerTownSide) * TILE_SIZE_PX];
  const thickness = 2 ** ((zoom - 15) * 0.7);

  /** Returns the shapes of this and the adjacent town copies that overlap the tile, with points in pixels. */
  function visibleShapes(shapes: readonly Shape[]): { name: string; points: string[] }[] {
    const offsets = [-TOWN_SIDE_BLOCKS, 0, TOWN_SIDE_BLOCKS];
    const towns = offsets.flatMap(east => offsets.map(south => [east, south] as const));
    return towns.flatMap(([east, south]) => {
      const toPixels = ([x, y]: Point) => [
        (x + east) * pixelsPerBlock - left,
        (y + south) * pixelsPerBlock - top,
      ];
      const overlapsTile = ({ from, to }: Shape) =>
        toPixels(from).every(start => start < TILE_SIZE_PX + TILE_MARGIN_PX) &&
        toPixels(to).every(end => end > -TILE_MARGIN_PX);
      return shapes.filter(overlapsTile).map(({ name, points }) => ({
        name,
        points: points.map(point => toPixels(point).map(Math.round).join(' ')),
      }));
    });
  }

  const pathData = (points: readonly string[]) => `M${points.join('L')}`;
  const draw = (shapes: readonly Shape[], attributes: string) =>
    `<path d="${visibleShapes(shapes)
      .map(({ points }) => pathData(points))
      .join('')}" ${attributes}/>`;
  const drawRoads = (roads: readonly Shape[], color: string, width: number) =>
    draw(roads, `stroke="${color}" stroke-width="${width * thickness}"`);

  /** A wide dashed line under a street looks like a row of houses on both sides. */
  const drawHouses = () => {
    const gaps = [5, 1.5, 3, 2].map(part => part * thickness).join(' ');
    const attributes = `stroke="#e5e0d7" stroke-width="${16 * thickness}" stroke-dasharray="${gaps}"`;
    return draw([...mainStreets, ...sideStreets], `${attributes} stroke-linecap="butt"`);
  };

  /** `offset` is the label's position along the street, chosen to avoid intersections. */
  const labelStreets = (streets: readonly Shape[], offset: string) =>
    visibleShapes(streets)
      .map(({ name, points }, index) => {
        const id = `${offset}-${index}`;
        const text = `<textPath href="#${id}" startOffset="${offset}">${name}</textPath>`;
        return `<path id="${id}" d="${pathData(points)}" fill="none" stroke="none"/><text dy="3.5">${text}</text>`;
      })
      .join('');

  const labelAreas = () =>
    visibleShapes(areaLabels)
      .map(({ name, points: [point] }) => `<text transform="translate(${point})">${name}</text>`)
      .join('');

  const majorRoads = [...mainStreets, ...bridges];
  return `
<g fill="none" stroke-linecap="round" stroke-linejoin="round">
${zoom > 15 ? drawHouses() : ''}
${drawRoads(lanes, '#fff', 2.2)}
${drawRoads(sideStreets, '#fff', 5)}
${draw(parks, 'fill="#d3e8cd"')}
${draw(lakes, `fill="#b9dbe9" stroke="#dfe9d8" stroke-width="${6 * thickness}"`)}
${drawRoads(majorRoads, '#e3d9c6', 9)}
${drawRoads(majorRoads, '#fffaf0', 7)}
</g>
<g font-family="system-ui, sans-serif" font-size="10.5" text-anchor="middle"
  fill="#5f5a55" stroke="#fff" stroke-width="3" stroke-linejoin="round" paint-order="stroke">
${zoom > 14 ? labelStreets(mainStreets, '27%') + labelStreets(sideStreets, '75%') : ''}
${zoom > TOWN_ZOOM ? `<g font-size="12" font-weight="600">${labelAreas()}</g>` : ''}
</g>`;
}
