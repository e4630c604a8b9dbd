import { unitPictureCache } from "../../platform/pictureCache.unit";
import {
  isCatalogImageReady,
  noteCatalogImageError,
  prefetchCatalogImage,
} from "./catalogueImages";

const PICTURE_URL = "https://shop.example/a.jpg";

beforeEach(() => {
  unitPictureCache.asked = [];
  unitPictureCache.answer = () => Promise.resolve(true);
});
afterEach(() => jest.useRealTimers());

test("a picture is loaded only once, and never again if it couldn't be shown", async () => {
  expect(isCatalogImageReady(PICTURE_URL)).toBe(false);
  expect(await prefetchCatalogImage(` ${PICTURE_URL} `)).toBe(true);
  expect(await prefetchCatalogImage(PICTURE_URL)).toBe(true);
  expect(isCatalogImageReady(PICTURE_URL)).toBe(true);
  noteCatalogImageError(PICTURE_URL);
  expect(isCatalogImageReady(PICTURE_URL)).toBe(false);
  expect(await prefetchCatalogImage(PICTURE_URL)).toBe(false);
  expect(unitPictureCache.asked).toEqual([PICTURE_URL]);
});

test("a picture whose request has failed can be loaded again", async () => {
  const url = `${PICTURE_URL}?again`;
  unitPictureCache.answer = () => Promise.reject(new Error("no network"));
  expect(await prefetchCatalogImage(url)).toBe(false);
  unitPictureCache.answer = () => Promise.resolve(true);
  expect(await prefetchCatalogImage(url)).toBe(true);
});

test.each([
  ["http://shop.example/a.jpg", false],
  ["http://127.0.0.1:8080/a.jpg", true],
  ["http://localhost/a.jpg", true],
  ["http://localhost:80@shop.example/a.jpg", false],
  ["http://localhost.shop.example/a.jpg", false],
  ["HTTPS://shop.example/a.jpg", true],
  ["https://shop.example/a\nb.jpg", false],
  [`https://${"a".repeat(2040)}`, true],
  [`https://${"a".repeat(2041)}`, false],
  ["javascript:alert(1)", false],
  ["", false],
])("%j is fetched: %j", async (address, isFetched) => {
  expect(await prefetchCatalogImage(address)).toBe(isFetched);
  expect(unitPictureCache.asked).toHaveLength(isFetched ? 1 : 0);
});

test.each([
  [0, 15_000],
  [Number.NaN, 15_000],
  [1000, 3000],
  [120_000, 60_000],
])("with a limit of %d ms, the request ends after %d ms", async (limit, waited) => {
  jest.useFakeTimers();
  unitPictureCache.answer = () => new Promise(() => {});
  const settled = jest.fn();
  void prefetchCatalogImage(`${PICTURE_URL}?${limit}`, limit).then(settled);
  await jest.advanceTimersByTimeAsync(waited - 1);
  expect(settled).not.toHaveBeenCalled();
  await jest.advanceTimersByTimeAsync(1);
  expect(settled).toHaveBeenCalledWith(false);
});

test("the newest 500 pictures are remembered", async () => {
  for (let n = 0; n <= 500; n += 1) await prefetchCatalogImage(`${PICTURE_URL}?n=${n}`);
  expect(isCatalogImageReady(`${PICTURE_URL}?n=0`)).toBe(false);
  expect(isCatalogImageReady(`${PICTURE_URL}?n=1`)).toBe(true);
  expect(isCatalogImageReady(`${PICTURE_URL}?n=500`)).toBe(true);
});
