import { TestBed } from '@angular/core/testing';
import sharp from 'sharp';
import { createTestJpeg } from '#testing/photo';
import { BackendProcess } from '#testing/backend-process';
import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { PickedImage } from '#domain/product/picked-image';
import { placeholderImage } from '#domain/product/image';
import type { Product } from '#domain/product/product';
import { Bus } from '#app/bus/bus';
import { Files } from '#app/platform/cloud/files';
import { Functions } from '#app/platform/cloud/functions';
import { TestApp } from '../testing/test-app.ts';
import { ProductAdministration } from './product-administration.ts';

let backend: BackendProcess;
let app: TestApp;
let smallImage: string;

beforeAll(async () => {
  backend = await BackendProcess.open();
  smallImage = await createTestJpeg(400, 300);
});
afterAll(() => backend.close());
beforeEach(async () => {
  app = TestApp.start(backend);
  await app.signIn('+911000000001');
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

const read = async (id: string) => (await app.documents.read(`products/${id}`))!;

async function add(product: Partial<Product> = {}, images: PickedImage[] = [], barcode = '') {
  await app.request('product:addSuccess', 'product:addProduct', { ...shirt, ...product }, images, barcode);
  const newest = { orderBy: ['createdAt', 'descending'], limit: 1 } as const;
  return (await app.documents.list('products', newest))[0]!;
}

async function edit({ id, ...product }: WithId<Product>, images: PickedImage[] = [], replacesImages = false) {
  await app.request('product:editSuccess', 'product:editProduct', product, id, images, '', replacesImages);
  return read(id);
}

const fetchWidth = async (url: string) => {
  const response = await fetch(new URL(url, backend.url));
  return (await sharp(await response.arrayBuffer()).metadata()).width;
};

it('has the resized copies of a 12-megapixel photo ready when the response arrives', async () => {
  const { coverPic, images } = await add({}, [
    picked(await createTestJpeg(4000, 3000), true),
    picked(smallImage),
  ]);
  expect(images).toHaveLength(2);
  expect(coverPic).toEqual(images![0]);
  const widths = await Promise.all([coverPic!.thumb!, coverPic!.mob!, coverPic!.url].map(fetchWidth));
  expect(widths).toEqual([300, 800, 4000]);
});

it('replaces picked images with their URLs and leaves stored URLs unchanged', async () => {
  const entry = { weight: 'S', price: 100, discountedPrice: 90, totalQuantity: '3' };
  const libraryColor = { name: 'Red', code: '#c00', image: '/colours/red.png' };
  const priceList = [
    { ...entry, barcode: smallImage },
    { ...entry, weight: 'M', barcode: '' },
  ];
  const added = await add({ isPriceList: true, priceList, color: libraryColor }, [], smallImage);
  const barcodeUrl = expect.stringMatching(`/files/products/${added.id}/barcode/`);
  expect(added).toMatchObject({
    coverPic: placeholderImage,
    dynamicLink: `/product-details/${added.id}/`,
    color: libraryColor,
    barcode: barcodeUrl,
    priceList: [{ barcode: barcodeUrl }, { barcode: '' }],
  });

  const edited = await edit({ ...added, color: { ...libraryColor, image: smallImage } });
  expect(edited).toEqual({
    ...added,
    color: { ...libraryColor, image: expect.stringMatching(`/files/products/${added.id}/color/`) },
  });
});

it('overwrites the image list only when the editor removed images', async () => {
  const added = await add({}, [picked(smallImage, true), picked(smallImage)]);
  const [cover, second] = added.images!;
  expect((await edit({ ...added, images: [second!] })).images).toEqual([cover, second]);
  expect(
    (await edit({ ...added, images: [second!], coverPic: second! }, [picked(smallImage)], true)).images,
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

it('reports a failed upload and still saves the other fields', async () => {
  const { id, ...product } = await add({}, [picked(smallImage, true)]);
  const noCover = { imageId: null, url: null } as unknown as Product['coverPic'];
  const broken = picked('data:image/jpeg;base64,AAAA', true);
  const [header] = await app.request(
    'product:editFailure',
    'product:editProduct',
    ...([{ ...product, prodName: 'Blouse', coverPic: noCover }, id, [broken], '', false] as const),
  );
  expect(header).toBe('PRODUCT_SERVICE.failure');
  expect(await read(id)).toEqual({ ...product, id, prodName: 'Blouse' });
  await app.request('product:addFailure', 'product:addProduct', { ...shirt, discountedPrice: -1 }, [], '');
});

it('adds one product with each image once when a save is repeated after a failed upload', async () => {
  const id = app.documents.newId();
  const cover = { ...picked(smallImage, true), imageId: `${id}a` };
  const second = { ...picked(smallImage), imageId: `${id}b` };
  const product = { ...shirt, images: [{ imageId: cover.imageId }, { imageId: second.imageId }] };
  const broken = { ...second, base64Img: 'data:image/jpeg;base64,AAAA' };
  await app.request('product:addFailure', 'product:addProduct', product, [cover, broken], '', id);
  const { coverPic } = await read(id);

  await app.request('product:addSuccess', 'product:addProduct', product, [cover, second], '', id);
  // An upload whose response was lost arrives twice.
  await TestBed.inject(Files).upload(`products/${id}/images/${second.imageId}.png`, smallImage);
  expect(await read(id)).toMatchObject({ coverPic, images: [coverPic, { imageId: second.imageId }] });
});

it('toggles, reorders and deletes a product', async () => {
  const { id } = await add({ status: undefined });
  for (const status of [true, false]) {
    TestBed.inject(Bus).publish('product:updateStatus', id);
    await vi.waitFor(async () => expect(await read(id)).toMatchObject({ status }));
  }

  const sortedAt = new Date('2030-01-01');
  const moved = app.next('product:updateProductPostionSucess');
  await TestBed.inject(ProductAdministration).updateproductsPosition(id, sortedAt);
  await moved;
  expect((await read(id)).sortedAt).toEqual(sortedAt);

  await app.request('product:deleteSuccess', 'product:deleteProduct', id);
  expect(await read(id)).toBeUndefined();
});

describe('options', () => {
  let product: WithId<Product>;
  beforeEach(async () => {
    product = await add({}, [picked(smallImage, true)]);
    // A search result differs from the stored product: it has category names instead of ids.
    const found = { id: product.id, data: { ...shirt, categories: ['Clothes'] } };
    await app.request('product:makeProductCopiesSuccess', 'product:makeProductCopies', 2, found);
  });
  const options = async () => {
    const [found] = await app.request(
      'product-options:publishAllProductOptions',
      'product-options:getAllProductOptions',
      product.id,
    );
    return found;
  };

  it('are copies of their parent product and are listed in it', async () => {
    const [first] = await options();
    const { id: _, ...fields } = product;
    expect(first).toEqual({ ...fields, id: first!.id, ptype: 'child', parentId: product.id });

    const { id, ...option } = first!;
    const red = { name: 'Red', code: '#c00', image: '' };
    await app.request(
      'product-options:editSuccess',
      'product-options:editProductOption',
      ...([
        { ...option, color: red, prodName: 'Red shirt' },
        product.id,
        id,
        [picked(smallImage, true)],
        '',
        false,
      ] as const),
    );
    const [edited, summaries] = await app.request(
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

  it('can be deleted individually', async () => {
    const [first, second] = await options();
    await app.request(
      'product-options:deleteProductOptionSuccess',
      'product-options:deleteProductOption',
      first!.id,
      product.id,
    );
    expect((await options()).map(({ id }) => id)).toEqual([second!.id]);
    expect((await read(product.id)).options).toMatchObject([{ optionId: second!.id }]);
  });

  it('are created once if staff try again after a lost response', async () => {
    const before = await options();
    const functions = TestBed.inject(Functions);
    const call = functions.call.bind(functions);
    vi.spyOn(functions, 'call').mockImplementationOnce(async (name, ...[argument]) => {
      await call(name, argument as never);
      throw new ApiError('unavailable');
    });
    const copies = ['product:makeProductCopies', 1, { id: product.id, data: shirt }] as const;
    await app.request('product:makeProductCopiesFailure', ...copies);
    await app.request('product:makeProductCopiesSuccess', ...copies);
    expect(await options()).toHaveLength(before.length + 1);
  });

  it('are not created when the number of copies is out of range', async () => {
    await app.request('product:makeProductCopiesFailure', 'product:makeProductCopies', 11, {
      id: product.id,
      data: shirt,
    });
    expect(await options()).toHaveLength(2);
  });
});
