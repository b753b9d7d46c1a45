// Until photos can be fetched, every car shows as it is drawn.
#include "UI/CarPhotos.h"

void CarPhotos::ForCar(const CarModel&, Got, std::function<void()> failed) {
    if (failed) failed();
}
void CarPhotos::ForProp(int32_t, int32_t, Got, std::function<void()> failed) {
    if (failed) failed();
}
