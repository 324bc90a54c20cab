import { townSide, townZoom, type Point } from './town.ts';
import {
  areaNames,
  bridges,
  lakes,
  lanes,
  mainStreets,
  parks,
  sideStreets,
  type Shape,
} from './town-shapes.ts';

const tileSize = 256;
/** How far a name or the edge of a road may stand out from its shape. */
const margin = 60;

/**
 * One square of the town's map as an SVG picture. Zoom levels, columns and rows are counted as all makers of maps do;
 * seen from too far away, the town is nothing but land.
 */
export function townTile(zoom: number, column: number, row: number): string {
  const drawing = zoom < townZoom ? '' : drawTown(zoom, column, row);
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${tileSize}" height="${tileSize}">
<rect width="${tileSize}" height="${tileSize}" fill="#f1efea"/>${drawing}
</svg>`;
}

function drawTown(zoom: number, column: number, row: number): string {
  const tilesOfTown = 2 ** (zoom - townZoom);
  const block = (tileSize * tilesOfTown) / townSide;
  const [left, top] = [(column % tilesOfTown) * tileSize, (row % tilesOfTown) * tileSize];
  const thickness = 2 ** ((zoom - 15) * 0.7);

  /** What reaches into the tile, of this town and of those beside it, with its points in pixels. */
  function seen(shapes: readonly Shape[]): { name: string; points: string[] }[] {
    const beside = [-townSide, 0, townSide];
    const towns = beside.flatMap(east => beside.map(south => [east, south] as const));
    return towns.flatMap(([east, south]) => {
      const place = ([x, y]: Point) => [(x + east) * block - left, (y + south) * block - top];
      const reachesIn = ({ from, to }: Shape) =>
        place(from).every(start => start < tileSize + margin) && place(to).every(end => end > -margin);
      return shapes.filter(reachesIn).map(({ name, points }) => ({
        name,
        points: points.map(point => place(point).map(Math.round).join(' ')),
      }));
    });
  }

  const line = (points: readonly string[]) => `M${points.join('L')}`;
  const draw = (shapes: readonly Shape[], look: string) =>
    `<path d="${seen(shapes)
      .map(({ points }) => line(points))
      .join('')}" ${look}/>`;
  const drawRoads = (roads: readonly Shape[], colour: string, width: number) =>
    draw(roads, `stroke="${colour}" stroke-width="${width * thickness}"`);

  /** From above, a broken line below a street is a row of houses on either side of it. */
  const drawHouses = () => {
    const gaps = [5, 1.5, 3, 2].map(part => part * thickness).join(' ');
    const look = `stroke="#e5e0d7" stroke-width="${16 * thickness}" stroke-dasharray="${gaps}"`;
    return draw([...mainStreets, ...sideStreets], `${look} stroke-linecap="butt"`);
  };

  /** `share` of the way along the street, where none of the others crosses it. */
  const nameStreets = (streets: readonly Shape[], share: string) =>
    seen(streets)
      .map(({ name, points }, index) => {
        const id = `${share}-${index}`;
        const text = `<textPath href="#${id}" startOffset="${share}">${name}</textPath>`;
        return `<path id="${id}" d="${line(points)}" fill="none" stroke="none"/><text dy="3.5">${text}</text>`;
      })
      .join('');

  const nameAreas = () =>
    seen(areaNames)
      .map(({ name, points: [point] }) => `<text transform="translate(${point})">${name}</text>`)
      .join('');

  const highRoads = [...mainStreets, ...bridges];
  return `
<g fill="none" stroke-linecap="round" stroke-linejoin="round">
${zoom > 15 ? drawHouses() : ''}
${drawRoads(lanes, '#fff', 2.2)}
${drawRoads(sideStreets, '#fff', 5)}
${draw(parks, 'fill="#d3e8cd"')}
${draw(lakes, `fill="#b9dbe9" stroke="#dfe9d8" stroke-width="${6 * thickness}"`)}
${drawRoads(highRoads, '#e3d9c6', 9)}
${drawRoads(highRoads, '#fffaf0', 7)}
</g>
<g font-family="system-ui, sans-serif" font-size="10.5" text-anchor="middle"
  fill="#5f5a55" stroke="#fff" stroke-width="3" stroke-linejoin="round" paint-order="stroke">
${zoom > 14 ? nameStreets(mainStreets, '27%') + nameStreets(sideStreets, '75%') : ''}
<g font-size="12" font-weight="600">${nameAreas()}</g>
</g>`;
}
