import type { Shelf } from './shelf.ts';

export const care: Shelf = {
  name: 'Care',
  picture: '🧴',
  about: 'For skin, hair and teeth.',
  parts: [
    {
      name: 'Bath and body',
      picture: '🧼',
      goods: [
        {
          name: 'Coconut soap',
          picture: '🧼',
          about: 'Three bars, made cold from coconut oil.',
          price: [135, 115],
          gst: 18,
          rating: [4.6, 132],
        },
        {
          name: 'Body lotion with aloe',
          picture: '🧴',
          about: 'Light enough for the monsoon.',
          price: [320, 279],
          gst: 18,
          rating: [4.2, 45],
        },
        {
          name: 'Toothbrush, bamboo',
          picture: '🪥',
          about: 'Soft bristles on a handle that rots away when you are done.',
          price: 80,
          gst: 18,
          rating: [4.3, 59],
        },
      ],
    },
  ],
};

export const home: Shelf = {
  name: 'Home',
  picture: '🪴',
  about: 'Small things that a house is always short of.',
  parts: [
    {
      name: 'Cleaning',
      picture: '🧽',
      goods: [
        {
          name: 'Sponges',
          picture: '🧽',
          about: 'Five pieces, one side soft and one side rough.',
          price: [75, 59],
          gst: 18,
          rating: [4.1, 71],
        },
        {
          name: 'Broom, coconut fibre',
          picture: '🧹',
          about: 'Tied by hand in Alappuzha.',
          price: 140,
          gst: 5,
          rating: [4.5, 38],
        },
        {
          name: 'Laundry basket, woven from split bamboo by a women’s cooperative in Thrissur, with lid and lining',
          picture: '🧺',
          about: 'Holds the washing of a family of four.',
          price: [1450, 1199],
          gst: 12,
          left: 2,
          rating: [4.8, 23],
        },
      ],
    },
    {
      name: 'Plants and light',
      picture: '🪴',
      goods: [
        {
          name: 'Money plant in a pot',
          picture: '🪴',
          about: 'Forgives everything but direct sun.',
          price: [249, 199],
          rating: [4.6, 84],
        },
        {
          name: 'Light bulb, LED 9 W',
          picture: '💡',
          about: 'Warm white, for ten years or so.',
          price: [110, 89],
          gst: 18,
          rating: [4.4, 150],
        },
        {
          name: 'Candles',
          picture: '🕯️',
          about: 'Six of them, for evenings without current.',
          price: 60,
          gst: 12,
          rating: [4.2, 47],
        },
      ],
    },
  ],
};

export const flowers: Shelf = {
  name: 'Flowers',
  picture: '💐',
  about: 'Cut this morning.',
  parts: [
    {
      name: 'Bunches',
      picture: '💐',
      goods: [
        {
          name: 'Mixed bunch',
          picture: '💐',
          about: 'Whatever was most beautiful at the market today.',
          price: [399, 349],
          rating: [4.8, 96],
        },
        {
          name: 'Roses, red',
          picture: '🌹',
          about: 'Ten long stems.',
          price: 250,
          rating: [4.7, 64],
        },
        {
          name: 'Sunflowers',
          picture: '🌻',
          about: 'Three, and they will look at you.',
          price: [220, 180],
          rating: [4.6, 31],
        },
        {
          name: 'Marigold garland',
          picture: '🏵️',
          about: 'Two metres, threaded by hand. Please order by the evening before.',
          price: 90,
          rating: [4.9, 118],
          more: { minQty: 2 },
        },
      ],
    },
  ],
};
