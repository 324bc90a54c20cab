/** Green from three stars on, amber from two, red below. */
export const getStarColor = (rating: number): string =>
  rating >= 3 ? '#20c020' : rating >= 2 ? '#FF9F00' : '#ff6161';
