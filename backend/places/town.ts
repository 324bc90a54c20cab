import type { Position } from './places.ts';

/** A street runs straight from its first house to its last, so that every number has its place on the map. */
export interface Street {
  name: string;
  area: string;
  pincode: string;
  from: Position;
  to: Position;
  houses: number;
}

const street = (
  name: string,
  area: string,
  pincode: string,
  from: [lat: number, lng: number],
  to: [lat: number, lng: number],
  houses: number,
): Street => ({
  name,
  area,
  pincode,
  from: { lat: from[0], lng: from[1] },
  to: { lat: to[0], lng: to[1] },
  houses,
});

/** The town in which the shop is tried out: its addresses, pincodes, pins and distances fit together. */
export const town = {
  name: 'Kochi',
  state: 'Kerala',
  country: 'India',
  streets: [
    street('Princess Street', 'Fort Kochi', '682001', [9.9666, 76.2419], [9.9641, 76.2437], 40),
    street('Rose Street', 'Fort Kochi', '682001', [9.9653, 76.2401], [9.9629, 76.2412], 30),
    street('Jew Town Road', 'Mattancherry', '682002', [9.9588, 76.2592], [9.9551, 76.2598], 60),
    street('Palace Road', 'Mattancherry', '682002', [9.9608, 76.2561], [9.9565, 76.2583], 80),
    street('Shanmugham Road', 'Marine Drive', '682031', [9.9838, 76.2746], [9.9741, 76.2789], 90),
    street('Market Road', 'Ernakulam', '682011', [9.9806, 76.2793], [9.9752, 76.2809], 70),
    street('Mahatma Gandhi Road', 'Ernakulam', '682016', [9.9872, 76.2818], [9.9535, 76.2893], 240),
    street('Main Avenue', 'Panampilly Nagar', '682036', [9.9629, 76.2934], [9.9547, 76.2978], 120),
    street('Banerji Road', 'Kaloor', '682017', [9.9889, 76.2823], [9.9965, 76.2998], 150),
    street('Church Landing Road', 'Thevara', '682013', [9.9412, 76.2959], [9.9367, 76.3021], 50),
    street('Sahodaran Ayyappan Road', 'Vyttila', '682019', [9.9676, 76.3021], [9.9683, 76.3181], 130),
    street('Toll Junction Road', 'Edappally', '682024', [10.0248, 76.3081], [10.0291, 76.3137], 60),
    street('Infopark Road', 'Kakkanad', '682030', [10.0142, 76.3461], [10.0097, 76.3627], 110),
  ] as readonly Street[],
};

export const houseAt = ({ from, to, houses }: Street, house: number): Position => {
  const way = houses > 1 ? (Math.min(Math.max(house, 1), houses) - 1) / (houses - 1) : 0;
  const between = (start: number, end: number) => Number((start + (end - start) * way).toFixed(6));
  return { lat: between(from.lat, to.lat), lng: between(from.lng, to.lng) };
};
