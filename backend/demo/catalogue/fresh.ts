import type { Shelf } from './shelf.ts';

export const fruit: Shelf = {
  name: 'Fruit',
  picture: '🍎',
  about: 'Bought at Ernakulam market before sunrise, and on your table the same day.',
  parts: [
    {
      name: 'Everyday fruit',
      picture: '🍌',
      goods: [
        {
          name: 'Bananas, Robusta',
          picture: '🍌',
          about: 'Firm and just turned yellow, so that they last until the weekend.',
          packs: [
            ['500 g', 32, 28],
            ['1 kg', 60, 48],
          ],
          rating: [4.5, 312],
        },
        {
          name: 'Apples, Royal Gala',
          picture: '🍎',
          about: 'Crisp, sweet and a little floral. Good for lunch boxes.',
          packs: [
            ['500 g', 110, 95],
            ['1 kg', 210, 179],
          ],
          rating: [4.6, 218],
        },
        {
          name: 'Oranges, Nagpur',
          picture: '🍊',
          about: 'Thin skin, much juice, hardly a pip.',
          packs: [
            ['500 g', 48],
            ['1 kg', 92],
          ],
          rating: [4.3, 87],
        },
        {
          name: 'Lemons',
          picture: '🍋',
          about: 'For lime juice, pickles and the last minute of every curry.',
          price: [30, 24],
          rating: [4.4, 65],
        },
        {
          name: 'Watermelon',
          picture: '🍉',
          about: 'Dark red and cold from our store. Three kilograms or a little more.',
          price: 89,
          rating: [4.7, 140],
          more: { maxQty: 3 },
        },
      ],
    },
    {
      name: 'In season',
      picture: '🥭',
      goods: [
        {
          name: 'Mangoes, Alphonso',
          picture: '🥭',
          about: 'Sweet, fibreless and ripened in straw. Keep outside the fridge until soft to the touch.',
          packs: [
            ['6 pieces', 720, 599],
            ['12 pieces', 1380, 1099],
          ],
          rating: [4.8, 406],
        },
        {
          name: 'Strawberries, Mahabaleshwar',
          picture: '🍓',
          about: 'A punnet of 200 g, picked in the hills two days ago.',
          price: [120, 99],
          left: 3,
          rating: [4.2, 58],
        },
        {
          name: 'Grapes, black seedless',
          picture: '🍇',
          about: 'Half a kilogram of dark, sweet grapes without a pip.',
          price: 85,
          left: 0,
          rating: [4.1, 73],
        },
        {
          name: 'Pineapple, Vazhakulam',
          picture: '🍍',
          about: 'From the pineapple town next door, and ripe when it smells of itself.',
          price: [70, 59],
          rating: [4.6, 91],
        },
        {
          name: 'Avocado, Hass',
          picture: '🥑',
          about: 'Two pieces, ready to eat in a day or two.',
          price: 129,
          rating: [4.0, 34],
        },
      ],
    },
  ],
};

export const vegetables: Shelf = {
  name: 'Vegetables',
  picture: '🥦',
  about: 'Washed, sorted and never older than a day.',
  parts: [
    {
      name: 'For every day',
      picture: '🥔',
      goods: [
        {
          name: 'Tomatoes',
          picture: '🍅',
          about: 'Ripe and firm, for curry and salad.',
          packs: [
            ['500 g', 24, 20],
            ['1 kg', 46, 38],
          ],
          rating: [4.3, 264],
        },
        {
          name: 'Potatoes',
          picture: '🥔',
          about: 'Clean, dry and good for everything from chips to stew.',
          packs: [
            ['1 kg', 42],
            ['5 kg', 200, 185],
          ],
          rating: [4.4, 187],
        },
        {
          name: 'Onions',
          picture: '🧅',
          about: 'Red onions from Nashik, cured in the sun.',
          packs: [
            ['1 kg', 48, 44],
            ['5 kg', 230, 205],
          ],
          rating: [4.2, 201],
        },
        {
          name: 'Carrots, Ooty',
          picture: '🥕',
          about: 'Sweet and crunchy, from the hills.',
          price: [60, 52],
          rating: [4.5, 98],
        },
      ],
    },
    {
      name: 'Greens and more',
      picture: '🥬',
      goods: [
        {
          name: 'Broccoli',
          picture: '🥦',
          about: 'One tight, dark green head.',
          price: [95, 79],
          left: 4,
          rating: [4.1, 42],
        },
        {
          name: 'Cucumbers',
          picture: '🥒',
          about: 'Half a kilogram, cool and without bitterness.',
          price: 28,
          rating: [4.3, 55],
        },
        {
          name: 'Green chillies',
          picture: '🌶️',
          about: 'A hundred grams that go a long way.',
          price: 12,
          rating: [4.5, 119],
        },
        {
          name: 'Sweet corn',
          picture: '🌽',
          about: 'Two cobs in their husks. Boil them for five minutes, not longer.',
          price: [50, 45],
          rating: [4.4, 76],
        },
      ],
    },
  ],
};

export const dairy: Shelf = {
  name: 'Dairy and eggs',
  picture: '🥛',
  about: 'Milk from farms around Aluva, delivered cold.',
  parts: [
    {
      name: 'Milk and curd',
      picture: '🥛',
      goods: [
        {
          name: 'Farm milk, full cream',
          picture: '🥛',
          about: 'Pasteurised this morning. One litre in a glass bottle that we take back.',
          price: 68,
          brand: 'Periyar Dairy',
          rating: [4.8, 521],
          more: {
            subscription: { isAllowed: true, dailyDiscount: 8, weeklyDiscount: 5, monthlyDiscount: null },
          },
        },
        {
          name: 'Butter, salted',
          picture: '🧈',
          about: 'A hundred grams of creamy butter with a little salt.',
          price: [62, 58],
          brand: 'Periyar Dairy',
          gst: 5,
          rating: [4.6, 143],
        },
      ],
    },
    {
      name: 'Eggs and cheese',
      picture: '🥚',
      goods: [
        {
          name: 'Country eggs',
          picture: '🥚',
          about: 'From hens that run about in Kothamangalam.',
          packs: [
            ['6', 12, 11],
            ['12', 12, 10.5],
            ['30', 12, 9.5],
          ],
          rating: [4.7, 388],
          more: { variantType: 'pieces' },
        },
        {
          name: 'Cheese, aged',
          picture: '🧀',
          about: 'A wedge of 200 g that has had a year to become interesting.',
          price: [340, 299],
          brand: 'Periyar Dairy',
          gst: 5,
          rating: [4.4, 47],
        },
      ],
    },
  ],
};

export const bakery: Shelf = {
  name: 'Bakery',
  picture: '🍞',
  about: 'From our own oven, which is lit at four every morning.',
  parts: [
    {
      name: 'Bread',
      picture: '🍞',
      goods: [
        {
          name: 'Milk bread',
          picture: '🍞',
          about: 'Soft, a little sweet and sliced.',
          price: 45,
          rating: [4.5, 233],
        },
        {
          name: 'Baguette',
          picture: '🥖',
          about: 'Crackles when you press it. Best before the evening.',
          price: [75, 65],
          rating: [4.3, 61],
        },
        {
          name: 'Croissant',
          picture: '🥐',
          about: 'All butter, baked twice a day.',
          price: 55,
          rating: [4.7, 175],
          more: {
            priceSlabs: {
              active: true,
              singleSlabs: [
                { qty: [4, 9], price: 49, mrp: 55 },
                { qty: [10, 50], price: 44, mrp: 55 },
              ],
            },
          },
        },
      ],
    },
    {
      name: 'Cakes',
      picture: '🍰',
      goods: [
        {
          name: 'Strawberry cream cake',
          picture: '🍰',
          about: 'Two slices with fresh cream. Keep them in the fridge.',
          price: [180, 149],
          gst: 18,
          rating: [4.6, 88],
        },
        {
          name: 'Cupcake, vanilla',
          picture: '🧁',
          about: 'A small one that makes nobody sorry.',
          price: 60,
          gst: 18,
          rating: [4.4, 52],
        },
      ],
    },
  ],
};
