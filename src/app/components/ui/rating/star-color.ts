/** Green for three stars or more, amber for two or more, otherwise red. */
export const getStarColor = (rating: number): string =>
  rating >= 3 ? '#20c020' : rating >= 2 ? '#FF9F00' : '#ff6161';
