import type { Shelf } from './shelf.ts';

export const staples: Shelf = {
  name: 'Rice and spices',
  picture: '🍚',
  about: 'What every kitchen in Kochi has at home.',
  parts: [
    {
      name: 'Rice and flour',
      picture: '🌾',
      goods: [
        {
          name: 'Matta rice, Palakkad',
          picture: '🍚',
          about: 'Red, earthy and full of bite. Soak it for half an hour.',
          packs: [
            ['1 kg', 72, 66],
            ['5 kg', 350, 315],
            ['10 kg', 690, 610],
          ],
          brand: 'Palakkad Mills',
          gst: 5,
          rating: [4.7, 344],
        },
        {
          name: 'Wheat flour, stone-ground',
          picture: '🌾',
          about: 'For soft chapatis that stay soft.',
          packs: [
            ['1 kg', 58, 54],
            ['5 kg', 280, 249],
          ],
          brand: 'Palakkad Mills',
          gst: 5,
          rating: [4.5, 156],
        },
      ],
    },
    {
      name: 'Spices and nuts',
      picture: '🌰',
      goods: [
        {
          name: 'Garlic, Vattavada',
          picture: '🧄',
          about: 'Small cloves with a great deal to say, from the hills above Munnar.',
          price: [95, 85],
          rating: [4.8, 67],
          more: { vendorId: 'demo-vendor', vendorName: 'Fathima Spices', approved: true },
        },
        {
          name: 'Peanuts, roasted',
          picture: '🥜',
          about: 'Roasted in sand and still warm when we pack them.',
          packs: [
            ['200 g', 50, 45],
            ['500 g', 115, 99],
          ],
          gst: 5,
          rating: [4.4, 92],
        },
        {
          name: 'Wild honey, Idukki',
          picture: '🍯',
          about: 'Dark, thick and gathered once a year.',
          price: [420, 380],
          left: 5,
          gst: 5,
          rating: [4.9, 112],
          more: { vendorId: 'demo-vendor', vendorName: 'Fathima Spices', approved: true },
        },
      ],
    },
  ],
};

export const snacks: Shelf = {
  name: 'Snacks',
  picture: '🍫',
  about: 'For four in the afternoon.',
  parts: [
    {
      name: 'Sweet',
      picture: '🍫',
      goods: [
        {
          name: 'Dark chocolate, 70 %',
          picture: '🍫',
          about: 'Cocoa from Idukki, made into bars in Kochi.',
          price: [160, 139],
          brand: 'Malabar Cocoa',
          gst: 18,
          rating: [4.7, 203],
        },
        {
          name: 'Butter cookies',
          picture: '🍪',
          about: 'A tin of twenty. It will not last.',
          price: 120,
          gst: 18,
          rating: [4.5, 81],
        },
        {
          name: 'Candy, mixed',
          picture: '🍬',
          about: 'A quarter of a kilogram in all colours.',
          price: [70, 60],
          gst: 12,
          rating: [4.0, 39],
        },
      ],
    },
    {
      name: 'Salty',
      picture: '🍿',
      goods: [
        {
          name: 'Popcorn, salted',
          picture: '🍿',
          about: 'A large bag for a long film.',
          price: 50,
          gst: 12,
          rating: [4.2, 64],
        },
        {
          name: 'Pretzels',
          picture: '🥨',
          about: 'Small, hard and hard to stop.',
          price: [90, 79],
          gst: 12,
          rating: [4.1, 28],
        },
      ],
    },
  ],
};

export const drinks: Shelf = {
  name: 'Drinks',
  picture: '☕',
  about: 'Hot in the rain, cold in April.',
  parts: [
    {
      name: 'Tea and coffee',
      picture: '🍵',
      goods: [
        {
          name: 'Filter coffee, Wayanad',
          picture: '☕',
          about: 'Dark roast with a fifth of chicory, ground on the day that you order.',
          packs: [
            ['250 g', 190, 170],
            ['500 g', 370, 325],
          ],
          brand: 'Wayanad Roasters',
          gst: 5,
          rating: [4.8, 287],
        },
        {
          name: 'Green tea, Munnar',
          picture: '🍵',
          about: 'Whole leaves. Give them two minutes and no boiling water.',
          price: [240, 210],
          gst: 5,
          rating: [4.4, 74],
        },
      ],
    },
    {
      name: 'Cold drinks',
      picture: '🧃',
      goods: [
        {
          name: 'Tender coconut',
          picture: '🥥',
          about: 'Opened for you at the door if you ask.',
          price: 55,
          rating: [4.9, 430],
        },
        {
          name: 'Mango juice',
          picture: '🧃',
          about: 'Six small packs without added sugar.',
          price: [150, 129],
          gst: 12,
          rating: [4.3, 102],
        },
      ],
    },
  ],
};
