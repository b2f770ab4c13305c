/*
 * Fills one basket from two sellers, reaching the goods in different ways: through a bazaar and
 * through the map, with a search of the whole city before them. The steps share one page and one
 * basket, and build on the city chosen first. The end of the test counts on exactly the two
 * products that addToBasket has put in.
 */
import { buyerText } from '../src/sign_in/buyer_text';
import { expectAccessible } from './accessibility';
import { expect, marketplaceTest } from './app_test';
import { signInAsBuyer } from './buyer';

marketplaceTest(
  'a new buyer finds goods by search, by market and on the map, and fills a basket',
  async ({ page, service }) => {
    const phone = '+992900000156';
    // A plain name matches any button that contains it, whatever the case, and the first match is
    // taken. Choices are matched exactly.
    const button = (name: string | RegExp) => page.getByRole('button', { name }).first();
    const choice = (name: string) => page.getByRole('radio', { name, exact: true });
    // A locator is evaluated anew at each use, so this one counts whatever list is shown: 20
    // offers in the catalogue, 4 after the search and 5 in the bazaar's category.
    const offers = page.getByRole('button', { name: /^Интихоб · / });
    // Waits for the confirmation, so that the test doesn't leave the product before it is in the
    // basket.
    async function addToBasket(product: string) {
      await button(`Интихоб · ${product}`).click();
      await button('Ба сабад').click();
      await expect(page.getByText('Ба сабад илова шуд.')).toBeVisible();
    }
    // The account has to exist before the sign-in, hence the await.
    await service.world.operations.run('add_passenger', { phone, fullName: 'Iris Vale', password: null });
    await signInAsBuyer(page, service, phone);
    await button(buyerText('tg', 'browse')).click();
    await button('Боргирии харита ва масирҳо').click();

    await marketplaceTest.step('the city', async () => {
      // The country comes before the city, and the last button confirms the choice.
      await page.getByText('Ивази шаҳр').click();
      await choice('Тоҷикистон').click();
      await choice('Душанбе').click();
      await button('Интихоби Душанбе').click();
    });

    await marketplaceTest.step('a search through the goods of the whole city', async () => {
      await button('Каталог').click();
      await expect(offers).toHaveCount(20);
      await page.getByRole('textbox').fill('асал');
      await page.getByRole('textbox').press('Enter');
      // The picture shows that the search has answered. The count after it shows that the other
      // offers are gone.
      await expect(page.getByRole('img', { name: 'Асали кӯҳӣ' }).first()).toBeVisible();
      await expect(offers).toHaveCount(4);
      await expectAccessible(page);
    });

    await marketplaceTest.step('the bazaar, and the way to a stall', async () => {
      await page.getByRole('tab', { name: 'Асосӣ' }).click();
      await button('Бозори Сабз').click();
      await choice('Нон ва ширӣ').click();
      await expect(offers).toHaveCount(5);
      await expectAccessible(page);
      await addToBasket('Қаймоқ');

      // Starts again from the main tab, since adding to the basket has led into a product.
      await page.getByRole('tab', { name: 'Асосӣ' }).click();
      await button('Бозори Сабз').click();
      await button('Фурӯшандагон ва маълумот').click();
      await button('Дар бораи бозор').click();
      // The same words name a button and then a choice on the page it leads to, so both lines are
      // needed.
      await choice('Дар бораи бозор').click();
      await page.getByLabel('Аз куҷо').getByText('Даромадгоҳи асосӣ').click();
      await page.getByLabel('Ба куҷо').getByText('C-1').click();
      await button('Нишон додани масир').click();
      // A list given to toHaveText fixes the number of legs and their order as well as their
      // words. The way passes A-0, B-0 and C-0 and ends at the stall: 20 + 20 + 20 + 12 = 72 m.
      await expect(page.getByText(/ м → /)).toHaveText([
        '20 м → A-0',
        '20 м → B-0',
        '20 м → C-0',
        '12 м → C-1 · Tandur',
      ]);
      await expectAccessible(page);
    });

    await marketplaceTest.step('a supermarket on the map', async () => {
      await page.getByRole('tab', { name: 'Асосӣ' }).click();
      await button('Супермаркетҳо').click();
      await choice('Харита').click();
      // The only supermarket stands in the middle of the map, and answers once it is drawn.
      const card = button(/ · Супермаркети «Фаровон»$/);
      // A click lands in the middle of its element by default. One that comes before the drawing
      // is lost, so the click and the look at the card are repeated together, with one second for
      // each look.
      await expect(async () => {
        await page.getByTestId('commerce-map').click();
        await expect(card).toBeVisible({ timeout: 1000 });
      }).toPass();
      await expectAccessible(page);
      await card.click();
      await choice('Меваҳо').click();
      await addToBasket('Анор');
    });

    // One such button stands for each product in the basket: the cream from the bazaar and the
    // pomegranate from the supermarket.
    await expect(page.getByRole('button', { name: 'Зиёд кардани миқдор' })).toHaveCount(2);
    // Both products and both places have to be named, which shows that the second seller hasn't
    // replaced the first.
    for (const name of ['Қаймоқ', 'Анор', 'Бозори Сабз', 'Фаровон'])
      await expect(page.getByText(name).first()).toBeVisible();
    await expectAccessible(page);
    await button('Идомаи фармоиш').click();
    await expect(page.getByRole('tablist')).toBeHidden();
  },
);
