import { TestBed } from '@angular/core/testing';
import sharp from 'sharp';
import { createTestJpeg } from '#testing/photo';
import { BackendProcess } from '#testing/backend-process';
import type { WithId } from '#domain/cloud/values';
import type { PickedImage } from '#domain/product/picked-image';
import { placeholderImage } from '#domain/product/image';
import type { Product } from '#domain/product/product';
import { Bus } from '#app/bus/bus';
import { TestApp } from '../testing/test-app.ts';
import { ProductAdministration } from './product-administration.ts';

let shop: BackendProcess;
let phone: TestApp;
let small: string;

beforeAll(async () => {
  shop = await BackendProcess.open();
  small = await createTestJpeg(400, 300);
}, 60_000);
afterAll(() => shop.close());
beforeEach(async () => {
  localStorage.clear();
  phone = TestApp.start(shop);
  await phone.signIn('+911000000001');
});

const picked = (base64Img: string, cover = false): PickedImage => ({ base64Img, cover, size: 50 });

const shirt: Product = {
  prodName: 'Shirt',
  nameToSearch: 'shirt',
  prodDesc: '<p>Cotton</p>',
  prodPrice: 100,
  discountedPrice: 90,
  discount: 10,
  categories: ['clothes'],
  brands: [],
  status: true,
  images: [],
  createdAt: new Date(),
  sortedAt: new Date(),
};

const read = async (id: string) => (await phone.documents.read<Product>(`products/${id}`))!;

async function add(product: Partial<Product> = {}, images: PickedImage[] = [], barcode = '') {
  await phone.ask('product:addSuccess', 'product:addProduct', { ...shirt, ...product }, images, barcode);
  const newest = { orderBy: ['createdAt', 'descending'], limit: 1 } as const;
  return (await phone.documents.list<Product>('products', newest))[0]!;
}

async function edit({ id, ...product }: WithId<Product>, images: PickedImage[] = [], replacesImages = false) {
  await phone.ask('product:editSuccess', 'product:editProduct', product, id, images, '', replacesImages);
  return read(id);
}

const widthOf = async (address: string) => {
  const answer = await fetch(new URL(address, shop.address));
  return (await sharp(await answer.arrayBuffer()).metadata()).width;
};

it('has the small copies of a photo with twelve megapixels right after the answer', async () => {
  const { coverPic, images } = await add({}, [picked(await createTestJpeg(4000, 3000), true), picked(small)]);
  expect(images).toHaveLength(2);
  expect(coverPic).toEqual(images![0]);
  const widths = await Promise.all([coverPic!.thumb!, coverPic!.mob!, coverPic!.url].map(widthOf));
  expect(widths).toEqual([300, 800, 4000]);
});

it('stores addresses where the editor had pictures, and leaves the others as they are', async () => {
  const entry = { weight: 'S', price: 100, discountedPrice: 90, totalQuantity: '3' };
  const library = { name: 'Red', code: '#c00', image: '/colours/red.png' };
  const priceList = [
    { ...entry, barcode: small },
    { ...entry, barcode: '' },
  ];
  const added = await add({ isPriceList: true, priceList, color: library }, [], small);
  const address = expect.stringMatching(`/files/products/${added.id}/barcode/`);
  expect(added).toMatchObject({
    coverPic: placeholderImage,
    dynamicLink: `/product-details/${added.id}/`,
    color: library,
    barcode: address,
    priceList: [{ barcode: address }, { barcode: '' }],
  });

  const edited = await edit({ ...added, color: { ...library, image: small } });
  expect(edited).toEqual({
    ...added,
    color: { ...library, image: expect.stringMatching(`/files/products/${added.id}/color/`) },
  });
});

it('writes the pictures only when the editor took some out', async () => {
  const added = await add({}, [picked(small, true), picked(small)]);
  const [cover, second] = added.images!;
  expect((await edit({ ...added, images: [second!] })).images).toEqual([cover, second]);
  expect(
    (await edit({ ...added, images: [second!], coverPic: second! }, [picked(small)], true)).images,
  ).toEqual([
    second,
    {
      ...second,
      imageId: expect.any(String),
      url: expect.any(String),
      mob: expect.any(String),
      thumb: expect.any(String),
    },
  ]);
  expect(await edit({ ...added, images: [] }, [], true)).toMatchObject({
    images: [],
    coverPic: placeholderImage,
  });
});

it('says when something could not be saved, and keeps the rest', async () => {
  const { id, ...product } = await add({}, [picked(small, true)]);
  const noCover = { imageId: null, url: null } as unknown as Product['coverPic'];
  const broken = picked('data:image/jpeg;base64,AAAA', true);
  const [header] = await phone.ask(
    'product:editFailure',
    'product:editProduct',
    ...([{ ...product, prodName: 'Blouse', coverPic: noCover }, id, [broken], '', false] as const),
  );
  expect(header).toBe('PRODUCT_SERVICE.failure');
  expect(await read(id)).toEqual({ ...product, id, prodName: 'Blouse' });
  await phone.ask('product:addFailure', 'product:addProduct', { ...shirt, discountedPrice: -1 }, [], '');
});

it('switches, moves and deletes a product', async () => {
  const { id } = await add({ status: undefined });
  for (const status of [true, false]) {
    TestBed.inject(Bus).publish('product:updateStatus', id);
    await vi.waitFor(async () => expect(await read(id)).toMatchObject({ status }));
  }

  const place = new Date('2030-01-01');
  const moved = phone.next('product:updateProductPostionSucess');
  await TestBed.inject(ProductAdministration).updateproductsPosition(id, place);
  await moved;
  expect((await read(id)).sortedAt).toEqual(place);

  await phone.ask('product:deleteSuccess', 'product:deleteProduct', id);
  expect(await read(id)).toBeUndefined();
});

describe('options', () => {
  let product: WithId<Product>;
  beforeEach(async () => {
    product = await add({}, [picked(small, true)]);
    // What a search knows of a product is not what its record holds.
    const found = { id: product.id, data: { ...shirt, categories: ['Clothes'] } };
    await phone.ask('product:makeProductCopiesSuccess', 'product:makeProductCopies', 2, found);
  });
  const options = async () => {
    const [found] = await phone.ask(
      'product-options:publishAllProductOptions',
      'product-options:getAllProductOptions',
      product.id,
    );
    return found;
  };

  it('are copies of their product, which knows them', async () => {
    const [first] = await options();
    const { id: _, ...fields } = product;
    expect(first).toEqual({ ...fields, id: first!.id, ptype: 'child', parentId: product.id });

    const { id, ...option } = first!;
    const red = { name: 'Red', code: '#c00', image: '' };
    await phone.ask(
      'product-options:editSuccess',
      'product-options:editProductOption',
      ...([
        { ...option, color: red, prodName: 'Red shirt' },
        product.id,
        id,
        [picked(small, true)],
        '',
        false,
      ] as const),
    );
    const [edited, summaries] = await phone.ask(
      'product-options:publishOptionData',
      'product-options:getOptionData',
      product.id,
      id,
    );
    expect(edited).toMatchObject({ prodName: 'Red shirt', images: [{}, {}] });
    expect(edited!.coverPic).toEqual(edited!.images![1]);
    expect(summaries).toHaveLength(2);
    expect(summaries).toContainEqual({ optionId: id, color: red, coverPic: edited!.coverPic!.thumb });
  });

  it('go one by one', async () => {
    const [first, second] = await options();
    await phone.ask(
      'product-options:deleteProductOptionSuccess',
      'product-options:deleteProductOption',
      first!.id,
      product.id,
    );
    expect((await options()).map(({ id }) => id)).toEqual([second!.id]);
    expect((await read(product.id)).options).toMatchObject([{ optionId: second!.id }]);
  });

  it('are made only in numbers that make sense', async () => {
    await phone.ask('product:makeProductCopiesFailure', 'product:makeProductCopies', 11, {
      id: product.id,
      data: shirt,
    });
    expect(await options()).toHaveLength(2);
  });
});
