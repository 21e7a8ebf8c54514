// A bubble, as code outside the puzzle sees it.
#pragma once
#include "shared/contracts/ISceneObject.h"

namespace game::contracts {

class IMatchable : public virtual ISceneObject {
public:
    virtual int Index() const = 0;  // Returns the colour.
    virtual bool Large() const = 0;
};

}  // namespace game::contracts
